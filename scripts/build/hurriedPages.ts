import { findBrowser } from "../../packages/desktop-shell/src/engine/findBrowser.ts";
import { wrapBrowser } from "../../packages/desktop-shell/src/testing/wrapBrowser.ts";

/** Functions are called ten times as often as elsewhere before the browser optimizes them. */
const COUNTS = {
  maglev: 4000,
  "maglev-osr": 1000,
  turbofan: 30_000,
  osr: 5000,
};

/** Each project of the runner asks for what all of them need only once. */
const VARIABLE = "ZORVY_HURRIED_PAGES";

/** Lets browsers optimize less. Most pages of tests are gone before that pays, and it would take a tenth of their time. */
export default function hurryPages(): void {
  if (process.env[VARIABLE] || !findBrowser()) return;
  process.env[VARIABLE] = "1";
  const flags = Object.entries(COUNTS).map(([compiler, count]) => ` --invocation-count-for-${compiler}=${count}`);
  wrapBrowser([], { "--js-flags": flags.join("") });
}
