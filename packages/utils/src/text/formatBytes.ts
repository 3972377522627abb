const UNITS = ["Bytes", "KB", "MB", "GB", "TB"];

/** Formats a number of bytes in the largest unit that fits, with at most two decimals. */
export function formatBytes(bytes: number): string {
  let value = bytes;
  let unit = 0;
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit++;
  }
  return `${Number(value.toFixed(2))} ${UNITS[unit]}`;
}
