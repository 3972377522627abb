/** Limits of the copy: values in total, levels of nesting, and members of each object. */
const MAX_VALUES = 100;
const MAX_LEVELS = 5;
const MAX_MEMBERS = 20;
const MAX_TEXT_LENGTH = 3900;
const MAX_KEY_LENGTH = 256;

/**
 * Copies any value to JSON data of a limited size, for logs that developers read. It runs none of the value's code, and
 * marks omitted parts in brackets.
 */
export function boundedJson(value: unknown): unknown {
  let rest = MAX_VALUES;
  const seen = new Set<object>();
  return copy(value, 0);

  function copy(value: unknown, level: number): unknown {
    if (--rest < 0 || level > MAX_LEVELS) return "[truncated]";
    if (typeof value === "string") return value.slice(0, MAX_TEXT_LENGTH);
    if (value === null || typeof value === "boolean" || typeof value === "number") return value;
    if (typeof value !== "object") return `[${typeof value}]`;
    if (seen.has(value)) return "[circular]";
    seen.add(value);
    if (value instanceof Error) return { name: value.name, message: value.message.slice(0, MAX_TEXT_LENGTH) };
    if (Array.isArray(value)) {
      return Array.from({ length: Math.min(value.length, MAX_MEMBERS) }, (_, index) => {
        const member = Object.getOwnPropertyDescriptor(value, index);
        return member && "value" in member ? copy(member.value, level + 1) : "[unavailable]";
      });
    }
    const members: [string, unknown][] = [];
    for (const key of Object.keys(value)) {
      if (members.length === MAX_MEMBERS || rest <= 0) break;
      const member = Object.getOwnPropertyDescriptor(value, key);
      if (member && "value" in member) members.push([key.slice(0, MAX_KEY_LENGTH), copy(member.value, level + 1)]);
    }
    return Object.fromEntries(members);
  }
}
