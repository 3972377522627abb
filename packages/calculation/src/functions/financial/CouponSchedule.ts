import { dateOfDay, dayOfDate, daysInMonth, isLastOfMonth } from "../dates/calendar.ts";
import { countInterestDays } from "../dates/dayCounts.ts";

/**
 * The coupon dates of a bond. Coupons are numbered relative to one of them, which is 0; earlier ones are negative. With
 * an invalid frequency or basis, all results are `NaN`.
 */
export class CouponSchedule {
  readonly #anchor: number;
  readonly #basis: number;
  /** Months between two coupons. */
  readonly #months: number;
  readonly #frequency: number;

  constructor(anchor: number, frequency: number, basis: number) {
    this.#anchor = anchor;
    this.#basis = Math.trunc(basis);
    const isKnown = [1, 2, 4].includes(Math.trunc(frequency)) && this.#basis >= 0 && this.#basis <= 4;
    this.#frequency = isKnown ? Math.trunc(frequency) : Number.NaN;
    this.#months = 12 / this.#frequency;
  }

  /** If one coupon is on the last day of a month, all are. */
  dayOf(coupon: number): number {
    const date = dateOfDay(this.#anchor);
    const month = date.month + coupon * this.#months;
    const length = daysInMonth(date.year, month);
    return dayOfDate(date.year, month, isLastOfMonth(date) ? length : Math.min(date.day, length));
  }

  /** Returns the last coupon on or before a day. */
  couponBefore(day: number): number {
    const [date, anchor] = [dateOfDay(day), dateOfDay(this.#anchor)];
    const months = (date.year - anchor.year) * 12 + date.month - anchor.month;
    const coupon = Math.floor(months / this.#months);
    return this.dayOf(coupon) > day ? coupon - 1 : coupon;
  }

  /** Returns the days between a coupon and the next one. */
  lengthOf(coupon: number): number {
    if (this.#basis === 1) return this.dayOf(coupon + 1) - this.dayOf(coupon);
    return (this.#basis === 3 ? 365 : 360) / this.#frequency;
  }

  /** Whether all months count as 30 days. */
  get hasEqualMonths(): boolean {
    return this.#basis === 0 || this.#basis === 4;
  }

  daysBetween(from: number, to: number): number {
    return countInterestDays(from, to, this.#basis);
  }

  /** Returns the number of coupon periods between two days, including fractions. */
  couponsBetween(from: number, to: number): number {
    let count = 0;
    let day = from;
    for (let coupon = this.couponBefore(from); day < to; coupon++) {
      const end = Math.min(this.dayOf(coupon + 1), to);
      if (!(end > day)) return Number.NaN;
      const isWhole = this.hasEqualMonths && day === this.dayOf(coupon) && end === this.dayOf(coupon + 1);
      count += isWhole ? 1 : this.daysBetween(day, end) / this.lengthOf(coupon);
      day = end;
    }
    return count;
  }
}
