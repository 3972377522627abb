/*
 * Renders cursors and ranges as text for the console or for assertions. `printRange` draws both
 * marks into one string if the ends share a text node, and otherwise calls `printCursor` for each
 * end. `textAround` supplies the text near a cursor, and `signOf` stands in for nodes that have no
 * text.
 */
import { offsetOf } from "@zorvy/document-editor/diagnostics";
import {
  BreakIdentity,
  CursorDirection,
  type CursorLike,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  type Range,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";

/** Whether the text is logged or returned. */
type Output = "console" | "string";

const ANCHOR = "^";
const HEAD = "|";

const directions = { [CursorDirection.LEFT]: "left", [CursorDirection.NO]: "no", [CursorDirection.RIGHT]: "right" };

/** Prints a cursor's position, and the text around it with a mark at the cursor. */
export function printCursor(
  cursor: CursorLike | undefined,
  mark = HEAD,
  output: Output = "console",
): string | undefined {
  if (!cursor) return undefined;
  // The default direction serves the header only; `textAround` reads the cursor's own and treats a
  // missing one like any that isn't RIGHT.
  const { node, index, direction = CursorDirection.NO } = cursor;
  const header = `Cursor: { index: ${index}, node: ${node._typeName}, direction: ${directions[direction]} }\n`;
  const body = textAround(cursor, mark);
  // The returned string is the text alone. The header replaces it where there is no text to show,
  // such as at a document node.
  if (output === "string") return body || header;
  console.log(header + body);
}

/** Prints the text of a selection with a mark at each end. */
export function printRange({ anchor, head, isRtl }: Range, output: Output = "console"): string | undefined {
  const direction = `${isRtl ? "RTL" : "LTR"} range\n`;
  const text = direction + (anchor.node === head.node && TextIdentity.is(anchor.node) ? inOneText() : inTwoLines());
  if (output === "string") return text;
  console.log(text);

  function inOneText(): string {
    const { value } = anchor.node as TextNode;
    // The slices need ascending offsets, so a backward selection swaps both the ends and their
    // marks. In "two", anchor 1 and head 2 give `t^w|o`, while anchor 2 and head 1 give `t|w^o`.
    // Equal offsets put the anchor first.
    const isBackward = offsetOf(head) < offsetOf(anchor);
    const [from, to] = (isBackward ? [head, anchor] : [anchor, head]).map(offsetOf);
    const [first, second] = isBackward ? [HEAD, ANCHOR] : [ANCHOR, HEAD];
    return `| ${value.slice(0, from)}${first}${value.slice(from, to)}${second}${value.slice(to)}\n`;
  }

  function inTwoLines(): string {
    const [start, end] = [printCursor(anchor, ANCHOR, "string"), printCursor(head, HEAD, "string")];
    return `| Anchor: ${start?.trimEnd()}\n| Head: ${end?.trimEnd()}\n`;
  }
}

function textAround(cursor: CursorLike, mark: string): string {
  const { node, direction } = cursor;
  if (TextIdentity.is(node)) {
    const offset = offsetOf(cursor);
    // The paragraph sign is added only when the text is the last thing before the paragraph's end.
    const end = ParagraphGlyphIdentity.is(node.nextSibling) ? signOf(node.nextSibling) : "";
    return node.value.slice(0, offset) + mark + node.value.slice(offset) + end;
  }
  const sign = signOf(node);
  if (!sign) return "";
  const before = TextIdentity.is(node.prevSibling) ? node.prevSibling.value : "";
  // At a paragraph end after "two", RIGHT gives `two¶|` and other directions give `two|¶`.
  return before + (direction === CursorDirection.RIGHT ? sign + mark : mark + sign);
}

function signOf(node: ModelTreeNode): string {
  return ParagraphGlyphIdentity.is(node) ? "¶" : BreakIdentity.is(node) ? "↵" : "";
}
