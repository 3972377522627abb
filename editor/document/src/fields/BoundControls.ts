import { Initable, service } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import {
  isInReadOnlyText,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  type RunProps,
  TextIdentity,
  TextNode,
  type Wrapper,
} from "@zorvy/zizove";
import { type CommittedChange, commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import {
  type ControlContent,
  controlContentsAround,
  controlsAroundBlock,
  otherControlEdgeOf,
} from "../editing/controlsAround.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { endOf } from "../positions/positions.ts";
import { captureRunProps } from "../typing/insertion.ts";
import { withRunProps } from "../typing/typeText.ts";

/** When the user edits a content control, updates all others that are bound to the same data. */
class BoundControls extends Initable {
  /**
   * The last edited content control and its copies, cached because searching for them after each character would slow
   * down typing.
   */
  #last: { readonly edited: ControlContent; readonly copies: readonly ControlContent[] } | undefined;

  override init(): void {
    super.init();
    this.onDestroy(commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change)));
  }

  #follow({ origin, options }: CommittedChange): void {
    if (options?.forceGroup) return;
    const edited = origin === "local" ? boundControlAtCaret() : undefined;
    const last = options?.nature === "typing" && this.#last?.edited.from === edited?.from ? this.#last : undefined;
    const isKnown = last?.copies.every(({ from, to }) => !from.destroyed && !to.destroyed);
    this.#last = isKnown ? last : edited && { edited, copies: findCopies(edited) };
    if (this.#last) updateCopies(this.#last.edited, this.#last.copies);
  }
}

export const boundControls = service(BoundControls);

function boundControlAtCaret(): ControlContent | undefined {
  const { caret, typingState: next } = editorSelection;
  const place = next.position ?? caret;
  return place && controlContentsAround(place.node).find(({ control }) => sourceOf(control));
}

const updateCopies = command(
  { actionName: "updateBoundControls", ignoresSelection: true, forceGroup: true },
  (edited: ControlContent, copies: readonly ControlContent[]) => {
    const text = textOf(textsIn(edited));
    // Other applications insert line breaks and pictures into the copies when they open the file.
    if (text !== undefined) for (const copy of copies) replaceText(copy, text);
  },
);

function findCopies(edited: ControlContent): ControlContent[] {
  const source = sourceOf(edited.control);
  const isCopy = (control: Wrapper) => sourceOf(control) === source;
  const copies = new Map<ModelTreeNode, ControlContent>();
  for (const story of commandManager.document.localRoots) {
    if (isInReadOnlyText(story)) continue;
    for (const node of nodesBetween(story.head!, story.tail!)) {
      const control: Wrapper | undefined = node.unsupported.__opens;
      const to = control && isCopy(control) ? otherControlEdgeOf(node) : undefined;
      const found = to ? [{ control: control!, from: node, to }] : controlsAroundBlock(node, isCopy);
      for (const copy of found) copies.set(copy.from, copy);
    }
  }
  copies.delete(edited.from);
  return [...copies.values()];
}

/**
 * Returns a string that is equal for content controls with the same data and date format, or `undefined` if the control
 * isn't bound.
 */
function sourceOf({ element }: Wrapper): string | undefined {
  const { dataBinding, date } = (element.sdtPr ?? {}) as Record<string, TypedElement | undefined>;
  if (!dataBinding) return undefined;
  // Removes namespace prefixes, which can differ between the controls.
  const path = String(dataBinding.xpath).replace(/([/@])[^/@:]+:/g, "$1");
  return JSON.stringify([dataBinding.storeItemID, path, date?.dateFormat]);
}

/** Returns the visible nodes in a content control, without its last paragraph mark. */
function textsIn({ from, to }: ControlContent): ModelTreeNode[] {
  const content = [...nodesBetween(from, to)].filter((node) => node.length > 0 && !node.del);
  return ParagraphGlyphIdentity.is(content.at(-1)) ? content.slice(0, -1) : content;
}

/** Returns `undefined` if there are other nodes than text. */
function textOf(content: readonly ModelTreeNode[]): string | undefined {
  return content.every(TextIdentity.is) ? content.map(({ value }) => value).join("") : undefined;
}

/**
 * The last text formatting of each content control, by the start of its content. Used after the control was emptied.
 */
const lastProps = new WeakMap<ModelTreeNode, RunProps>();

function replaceText(control: ControlContent, text: string): void {
  const content = textsIn(control);
  if (textOf(content) === text) return;
  const { from, to } = control;
  const [first, last] = [content[0], content.at(-1)];
  const end = to.isSentinel ? endOf(to.parent!).node : to;
  if (first) lastProps.set(from, captureRunProps(first)());
  if (text) {
    const node = withRunProps(TextNode.new({ value: text }), lastProps.get(from) ?? captureRunProps(end)());
    if (last) edit().addToElement(last, node);
    else edit().addToElement(end, node, "prev");
  }
  for (const node of content) edit().deleteElement(node);
}
