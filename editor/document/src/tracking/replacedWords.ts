import {
  isSameAuthor,
  isShownRaw,
  type ModelTreeNode,
  type RevisionAuthor,
  RevisionNode,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { toData } from "../instructions/snapshots.ts";

/** Words that somebody has struck out, and all that was inserted right behind them. */
interface Place {
  readonly author: RevisionAuthor;
  readonly struck: readonly TextNode[];
  readonly written: readonly TextNode[];
  readonly moved: Moved;
}

/** The marks of text that was moved. It is as good as there: nobody proposes its words. */
type Moved = ReadonlySet<RevisionNode>;

export type Side = "prevSibling" | "nextSibling";

const LETTER = /[\p{L}\p{N}]/u;

/** What somebody has written in front of a word isn't there in its place: it ends with a space. */
const WORDS = /^\S*[\p{L}\p{N}](.*\S)?$/su;

/**
 * To be called before changes are rejected. Whoever replaces a proposal replaces what that stood for. So words whose replacement is rejected stay
 * struck out where another one is left, and belong to that from then on. Returns the marks that are settled by this.
 */
export function passStruckWords(rejected: readonly RevisionNode[], moved: Moved): RevisionNode[] {
  const settled = new Set(rejected);
  const stays = (text: TextNode) => !isWritten(text, moved) || !settled.has(text.ins!);
  return placesAt(rejected, moved).flatMap((place) => {
    const { author, struck, written } = place;
    const others = findOthers(place);
    const heir = others.find(stays);
    const left = written.filter(stays);
    const isKept = left.some((text) => isBy(author, text));
    const isBack = !heir && struck.every(({ del }) => settled.has(del!));
    const next = left[0] === written[0] ? undefined : left[0];
    const other = next ?? left.slice(0, 1).find((text) => !isBy(author, text));
    if (other && isBack && !isWritten(struck.at(-1)!, moved)) partFrom(struck.at(-1)!, other);
    // The words go from which it was parted.
    else if (others.length && next?.value.startsWith(" ") && !commandManager.spacesWords)
      trackingSwitch.plain.deleteText(next, 0, 1);
    // Whoever keeps the mark has it alone from now on, though the others struck them out, too.
    const isShared = written.some((text) => !stays(text) && commandManager.isReplacing(text, struck));
    const keeper = heir || !isShared ? undefined : left.find((text) => isBy(author, text));
    const isPassed = ({ del }: TextNode) => (heir ? !isKept || settled.has(del!) : !settled.has(del!));
    const passed = struck.filter((text) => stays(text) && isPassed(text));
    const successor = heir ?? keeper;
    return successor ? passTo(successor, passed) : [];
  });
}

/** Returns the marks that the words had. */
function passTo(heir: TextNode, struck: readonly TextNode[]): RevisionNode[] {
  const { author, date, unsupported } = toData(heir.ins!);
  return struck.map((text) => {
    const mark = text.del!;
    commandManager.handle([TreeOp.Empty, { passedTo: heir._id }]);
    trackingSwitch.plain.setNodeAsProperty(text, { id: RevisionNode.newId(), author, date, unsupported }, ["del"]);
    return mark;
  });
}

/** What somebody has written within a proposal that goes makes no word with the one that comes back. */
function partFrom(before: TextNode, text: TextNode): void {
  if (isOneWord(before, text)) trackingSwitch.plain.insertText(text, 0, " ");
}

/** Whether a text that stands right behind another one goes on with its last word. */
export function isOneWord(before: TextNode, text: TextNode): boolean {
  return /\S$/.test(before.value) && LETTER.test(text.value[0]!);
}

/** To be called before changes are accepted. Returns the marks of other struck words, whose place is taken by what is accepted. */
export function takeStruckWords(accepted: readonly RevisionNode[], moved: Moved): RevisionNode[] {
  const settled = new Set(accepted);
  const isAccepted = ({ ins }: TextNode) => settled.has(ins!);
  return placesAt(accepted, moved).flatMap((place) => {
    const rivals = rivalsAt(place);
    const words = rivals.length ? place.written.slice(0, rivals.length + 1) : [];
    if (words.some(isAccepted) && !words.every(isAccepted)) partWords(words, words.findLastIndex(isAccepted));
    if (![...words, ...findOthers(place)].some(isAccepted)) {
      const [last, next] = [place.struck.at(-1)!, place.written[0]];
      const isOpen = !settled.has(last.del!) && !isWritten(last, moved);
      // Whoever brings the struck words back brings the space between, too.
      if (next && isAccepted(next) && isOpen && !isBy(place.author, next) && isOneWord(last, next))
        trackingSwitch.plain.insertText(last, last.length, " ");
      return [];
    }
    return place.struck.flatMap(({ del }) => (settled.has(del!) ? [] : del!));
  });
}

/** Lets the space between two proposals go with whichever is rejected, once the word at `index` is there for good. */
function partWords(words: readonly TextNode[], index: number): void {
  if (commandManager.spacesWords) return;
  const { plain } = trackingSwitch;
  words.forEach((word, at) => {
    const before = words[at - 1];
    if (!before || isBy(before.ins!.author, word)) return;
    const isParted = word.value.startsWith(" ");
    if (at > index && !isParted) plain.insertText(word, 0, " ");
    if (at > index) return;
    if (isParted) plain.deleteText(word, 0, 1);
    plain.insertText(before, before.length, " ");
  });
}

/** The texts by which others have replaced the same words, or else what their author had put in their place. The first one takes them over. */
function findOthers(place: Place): TextNode[] {
  const rivals = rivalsAt(place).reverse();
  const others = rivals.length ? rivals : rivalsBehind(place);
  return others.length ? others : successorsAt(place);
}

/** Of several who strike out the same words on their own, the last one has the mark, and writes behind the others. */
function rivalsAt({ author, struck, written }: Place): TextNode[] {
  const own = written.findIndex((text) => isBy(author, text));
  const rivals = written.slice(0, Math.max(own, 0));
  const isRest = rivals.some(({ ins }) => struck.some((text) => isBy(ins!.author, text)));
  return !isRest && WORDS.test(charactersOf(rivals)) ? rivals : [];
}

/** Where nothing follows, the one with the mark stands first. The next ones are by those who strike out these words, too: others go on with his. */
function rivalsBehind({ author, struck, written }: Place): TextNode[] {
  const first = written.findIndex((text) => !isBy(author, text));
  if (first <= 0) return [];
  const end = written.findIndex(
    (text, at) => at >= first && !isBy(written[at - 1]!.ins!.author, text) && !commandManager.isReplacing(text, struck),
  );
  return written.slice(first, end < 0 ? undefined : end);
}

/** Who has struck out what its author had put there may have written something else instead. */
function successorsAt({ author, struck, written, moved }: Place): TextNode[] {
  const own = written.filter((text) => isBy(author, text));
  const [first] = own;
  const other = first === written[0] ? first?.del?.author : undefined;
  if (!other || isSameAuthor(other, author)) return [];
  const rest = own.find(({ del }) => !del);
  // Who corrects the beginning of a word or a sentence doesn't replace the one that stood there before.
  const isReplaced = !rest || (/^\s/.test(rest.value) && !/\s/.test(charactersOf(struck)));
  const successors = written.slice(0, rest && written.indexOf(rest)).filter((text) => isBy(other, text));
  if (!isReplaced || !successors.length || successors[0]!.value.startsWith(" ")) return [];
  return [...successors, ...findOthers(placeOf(first!, moved))];
}

/** The struck words that some changes belong to, or that stand in front of them with nothing but other changes in between. */
function placesAt(revisions: readonly RevisionNode[], moved: Moved): Place[] {
  const seen = new Set<TextNode>();
  const placed = new Set<TextNode>();
  for (const revision of revisions) {
    const node = revision.getTreeNode();
    let text = TextIdentity.is(node) ? node : undefined;
    for (; text && (isWritten(text, moved) || text.del) && !seen.has(text); text = textBeside(text, "prevSibling"))
      seen.add(text);
  }
  return [...seen].flatMap((text) => {
    if (!text.del || placed.has(text)) return [];
    const place = placeOf(text, moved);
    for (const struck of place.struck) placed.add(struck);
    return place;
  });
}

function placeOf(text: TextNode, moved: Moved): Place {
  const { author } = text.del!;
  const isAlike = (other: TextNode) =>
    isWritten(other, moved) === isWritten(text, moved) && isSameAuthor(other.del?.author, author);
  const struck = [
    ...textsFrom(text, "prevSibling", isAlike).reverse(),
    text,
    ...textsFrom(text, "nextSibling", isAlike),
  ];
  const written = textsFrom(struck.at(-1)!, "nextSibling", (other) => isWritten(other, moved));
  return { author, struck, written, moved };
}

function isWritten({ ins }: TextNode, moved: Moved): boolean {
  return ins !== undefined && !moved.has(ins);
}

/** The texts beside one as long as they are meant. */
function textsFrom(text: TextNode, side: Side, isMeant: (text: TextNode) => boolean): TextNode[] {
  const found: TextNode[] = [];
  for (let next = textBeside(text, side); next && isMeant(next); next = textBeside(next, side)) found.push(next);
  return found;
}

/** The next text, if nothing in between takes room. */
export function textBeside(node: ModelTreeNode, side: Side): TextNode | undefined {
  let next = node[side];
  while (next && !next.isSentinel && !next.length && !isShownRaw(next)) next = next[side];
  return TextIdentity.is(next) ? next : undefined;
}

function isBy(author: RevisionAuthor, { ins }: TextNode): boolean {
  return isSameAuthor(ins?.author, author);
}

function charactersOf(texts: readonly TextNode[]): string {
  return texts.map(({ value }) => value).join("");
}
