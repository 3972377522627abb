/** An onboarding, which introduces a new feature once. */
export interface OnboardingFlagConfig {
  readonly flag: string;
  /** Whether the onboarding currently applies. Observable. */
  enabled(): boolean;
  /** The time after which it is never shown. */
  readonly endDate: number;
  /** The number of days for which it is shown after the first time. By default, it is shown once. */
  readonly showPeriod?: number;
  /** The onboarding with the highest priority is shown first. */
  readonly priority?: number;
  /** Whether it is only a badge, which can be shown together with others. */
  readonly independent?: boolean;
}

/** Returns the end of a day, given as day/month/year. */
export function endOfDay(date: string): number {
  const [day, month, year] = date.split("/").map(Number);
  return new Date(year!, month! - 1, day! + 1).getTime();
}
