/**
 * Returns a script that sets the clock of a web page to a day in November 2026, for which there are several
 * onboardings.
 */
export const setDateScript = (day: number) => `{
  const [Real, offset] = [Date, Date.now() - Date.UTC(2026, 10, ${day}, 12)];
  Date = class extends Real {
    constructor(...parts) {
      super(...(parts.length ? parts : [Date.now()]));
    }
    static now() {
      return Real.now() - offset;
    }
  };
}`;
