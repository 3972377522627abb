import besselj0 from "@stdlib/math-base-special-besselj0";
import besselj1 from "@stdlib/math-base-special-besselj1";
import bessely0 from "@stdlib/math-base-special-bessely0";
import bessely1 from "@stdlib/math-base-special-bessely1";
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** Calculates J or Y from the two previous orders. For J, this loses precision if the order is greater than `x`. */
function climb(x: number, order: number, zeroth: number, first: number): number {
  let [before, now] = [zeroth, first];
  for (let n = 1; n < order; n++) [before, now] = [now, ((2 * n) / x) * now - before];
  return order === 0 ? zeroth : now;
}

/**
 * Starts at a high order, whose value is almost zero, calculates down to the lowest orders, and scales the result by
 * their known values.
 */
function descend(x: number, order: number): number {
  let [above, now, wanted] = [0, 1e-300, 0];
  for (let n = order + 30 + Math.ceil(Math.sqrt(40 * order)); n > 0; n--) {
    if (n === order) wanted = now;
    [above, now] = [now, ((2 * n) / x) * now - above];
    if (Math.abs(now) > 1e200) [above, now, wanted] = [above / 1e200, now / 1e200, wanted / 1e200];
  }
  const [zeroth, first] = [besselj0(x), besselj1(x)];
  return Math.abs(zeroth) > Math.abs(first) ? (wanted / now) * zeroth : (wanted / above) * first;
}

function besselJ(x: number, order: number): number {
  if (x < 0) return (order % 2 ? -1 : 1) * besselJ(-x, order);
  if (x === 0) return order === 0 ? 1 : 0;
  return order < 2 || order < x ? climb(x, order, besselj0(x), besselj1(x)) : descend(x, order);
}

function besselI(x: number, order: number): number {
  let term = 1;
  for (let n = 1; n <= order; n++) term *= x / 2 / n;
  let sum = 0;
  for (let n = 1; sum + term !== sum && Number.isFinite(sum); n++) {
    sum += term;
    term *= (x * x) / 4 / n / (n + order);
  }
  return sum;
}

/**
 * Integrates exp(order * t - x * cosh(t)) / 2 over all t. With such a smooth function, equal steps are exact enough.
 */
function besselK(x: number, order: number): number {
  const middle = Math.asinh(order / x);
  const step = 0.1 / Math.sqrt(Math.max(1, Math.hypot(x, order)));
  const heightAt = (t: number) => Math.exp(order * t - x * Math.cosh(t));
  let sum = heightAt(middle);
  for (const direction of [-step, step]) {
    for (let n = 1, height = Infinity; height > sum * 1e-18; n++) sum += height = heightAt(middle + n * direction);
  }
  return (sum * step) / 2;
}

const ofOrder = (work: (x: number, order: number) => number) => (x: number, order: number) =>
  order < 0 ? NUM_ERROR : work(x, Math.trunc(order));

export const besselFunctions: FunctionGroup = {
  plain: {
    BESSELI: ofOrder(besselI),
    BESSELJ: ofOrder(besselJ),
    BESSELK: ofOrder((x, order) => (x > 0 ? besselK(x, order) : NaN)),
    BESSELY: ofOrder((x, order) => (x > 0 ? climb(x, order, bessely0(x), bessely1(x)) : NaN)),
  },
};
