/**
 * Formats a number according to a picture such as `#,##0.0#`. After the decimal point, "0" stands for a digit that is
 * always displayed, and "#" for one that is omitted if it is a trailing zero. "," adds thousands separators. Returns
 * the number itself if the picture is empty.
 */
export function formatNumericPicture(value: number, picture: string): string | number {
  const trimmed = picture.trim();
  if (!Number.isFinite(value) || !trimmed) return value;
  const point = trimmed.indexOf(".");
  const [before, behind] = point < 0 ? [trimmed, ""] : [trimmed.slice(0, point), trimmed.slice(point + 1)];
  const zeros = behind.replace(/[^0]/g, "").length;
  const places = behind.replace(/[^0#]/g, "").length;
  let [digits = "", fraction = ""] = fixed(value, places).split(".");
  if (before.includes(",")) digits = digits.replace(/\B(?=(\d{3})+$)/g, ",");
  while (fraction.length > zeros && fraction.endsWith("0")) fraction = fraction.slice(0, -1);
  return fraction ? `${digits}.${fraction}` : digits;
}

/** Replaces `toFixed`, which only supports 100 decimal places and writes large numbers with an exponent. */
function fixed(value: number, places: number): string {
  const text = Math.abs(value) < 1e21 ? value.toFixed(Math.min(places, 100)) : String(BigInt(value));
  const missing = places - (text.split(".")[1]?.length ?? 0);
  return missing > 0 ? `${text}${text.includes(".") ? "" : "."}${"0".repeat(missing)}` : text;
}
