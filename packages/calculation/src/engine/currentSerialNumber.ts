const DAY = 86_400_000;
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** Returns the current local date and time as a serial number. */
export function currentSerialNumber(): number {
  const now = new Date();
  return (now.getTime() - now.getTimezoneOffset() * 60_000 - FIRST_DAY) / DAY;
}
