import type { FunctionGroup } from "../FunctionImplementation.ts";
import { besselFunctions } from "./besselFunctions.ts";
import { betaFunctions } from "./beta.ts";
import { binomialFunctions } from "./binomial.ts";
import { fDistributionFunctions } from "./fisher.ts";
import { gammaFunctions } from "./gammaFunctions.ts";
import { hypergeometricFunctions } from "./hypergeometric.ts";
import { normalDistributionFunctions } from "./normal.ts";
import { significanceTests } from "./significanceTests.ts";
import { studentFunctions } from "./student.ts";

/** The functions that need an implementation of special functions, such as the gamma function. */
export const distributionFunctions: readonly FunctionGroup[] = [
  besselFunctions,
  betaFunctions,
  binomialFunctions,
  fDistributionFunctions,
  gammaFunctions,
  hypergeometricFunctions,
  normalDistributionFunctions,
  significanceTests,
  studentFunctions,
];
