/** Whether the member with this name is left out. */
type IsLeftOut = (key: string) => boolean;

/** Returns any value as JSON with a limited length. A longer text is replaced by an object with its beginning. */
export function boundedJson(value: unknown, limit = Infinity, isLeftOut: IsLeftOut = () => false): string {
  let text = "";
  for (const piece of piecesOf(value, isLeftOut, [])) {
    if (text.length + piece.length > limit) return truncated(text, limit);
    text += piece;
  }
  return text;
}

/** `path` contains the ancestors of the value. */
function* piecesOf(value: unknown, isLeftOut: IsLeftOut, path: readonly object[]): Generator<string> {
  if (typeof value === "bigint") yield `"${value}"`;
  else if (typeof value !== "object" || value === null) yield JSON.stringify(value) ?? "null";
  else if (path.includes(value)) yield '"[Circular reference]"';
  else {
    const [plain, inner] = [toPlain(value), [...path, value]];
    if (Array.isArray(plain)) {
      yield "[";
      for (const [index, item] of plain.entries()) {
        if (index) yield ",";
        yield* piecesOf(item, isLeftOut, inner);
      }
      yield "]";
    } else if (typeof plain !== "object" || plain === null) yield* piecesOf(plain, isLeftOut, inner);
    else {
      const members = Object.entries(plain).filter(([key, held]) => isData(held) && !isLeftOut(key));
      yield "{";
      for (const [index, [key, held]] of members.entries()) {
        yield `${index ? "," : ""}${JSON.stringify(key)}:`;
        yield* piecesOf(held, isLeftOut, inner);
      }
      yield "}";
    }
  }
}

function truncated(text: string, limit: number): string {
  const room = limit - JSON.stringify({ truncated: true, json: "" }).length;
  // Escaping can double the length of a text.
  return JSON.stringify({ truncated: true, json: text.slice(0, Math.max(0, room >> 1)) });
}

/** The message of an error isn't an enumerable member. */
function toPlain(value: object): unknown {
  if (value instanceof Error) return { ...value, name: value.name, message: value.message };
  if (Array.isArray(value) || value instanceof Map || value instanceof Set) return [...value];
  const { toJSON } = value as { toJSON?: unknown };
  return typeof toJSON === "function" ? toJSON.call(value) : value;
}

function isData(value: unknown): boolean {
  return value !== undefined && typeof value !== "function" && typeof value !== "symbol";
}
