import type { FunctionFamily } from "../FunctionBody.ts";
import { bessel } from "./bessel.ts";
import { betaDistribution } from "./beta.ts";
import { binomialDistributions } from "./binomial.ts";
import { fisherDistribution } from "./fisher.ts";
import { gammaFamily } from "./gammaFamily.ts";
import { hypergeometricDistribution } from "./hypergeometric.ts";
import { normalDistributions } from "./normal.ts";
import { significance } from "./significance.ts";
import { studentDistribution } from "./student.ts";

/** The functions that need an implementation of special functions, such as the gamma function. */
export const distributions: readonly FunctionFamily[] = [
  bessel,
  betaDistribution,
  binomialDistributions,
  fisherDistribution,
  gammaFamily,
  hypergeometricDistribution,
  normalDistributions,
  significance,
  studentDistribution,
];
