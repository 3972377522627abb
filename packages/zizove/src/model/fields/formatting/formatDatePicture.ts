/**
 * Formats a date in local time according to a picture such as `dd.MM.yyyy HH:mm`. Returns the date itself if the
 * picture is empty.
 */
export function formatDatePicture(date: Date, picture: string): string | Date {
  const parts: Record<string, string> = {
    yyyy: String(date.getFullYear()),
    yy: twoDigits(date.getFullYear() % 100),
    MM: twoDigits(date.getMonth() + 1),
    dd: twoDigits(date.getDate()),
    HH: twoDigits(date.getHours()),
    mm: twoDigits(date.getMinutes()),
    ss: twoDigits(date.getSeconds()),
  };
  return picture.trim().replace(/yyyy|yy|MM|dd|HH|mm|ss/g, (part) => parts[part]!) || date;
}

function twoDigits(value: number): string {
  return String(value).padStart(2, "0");
}
