/** One piece of news. */
export interface OnboardingFlagConfig {
  readonly flag: string;
  /** Whether it makes sense now. Observed. */
  enabled(): boolean;
  /** After that moment it never shows. */
  readonly endDate: number;
  /** For how many days it goes on showing once it was shown. Without them that was the only time. */
  readonly showPeriod?: number;
  /** Of several the one with the highest goes first. */
  readonly priority?: number;
  /** A badge. It shows beside everything else, and takes nobody's attention. */
  readonly independent?: boolean;
}

/** The end of a day, written as day/month/year. */
export function endOf(date: string): number {
  const [day, month, year] = date.split("/").map(Number);
  return new Date(year!, month! - 1, day! + 1).getTime();
}
