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
import { type ControlContent, controlContentsAround, controlsOfBlock, otherEdgeOf } from "../editing/controlsAround.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { endOf } from "../places/places.ts";
import { lookOf } from "../typing/insertion.ts";
import { withRunProps } from "../typing/typeText.ts";

/** Gives all controls that are bound to the same data the text of the one that the user edits. */
class BoundControls extends Initable {
  /** The control that was edited last, and its copies: finding them for each letter would slow typing down. */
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
  const { caret, next } = editorSelection;
  const place = next.place ?? caret;
  return place && controlContentsAround(place.node).find(({ control }) => sourceOf(control));
}

const updateCopies = command(
  { actionName: "updateBoundControls", ignoresSelection: true, forceGroup: true },
  (edited: ControlContent, copies: readonly ControlContent[]) => {
    const text = textOf(textsIn(edited));
    // Other programs bring lines and pictures into the copies when they open the file.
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
      const to = control && isCopy(control) ? otherEdgeOf(node) : undefined;
      const found = to ? [{ control: control!, from: node, to }] : controlsOfBlock(node, isCopy);
      for (const copy of found) copies.set(copy.from, copy);
    }
  }
  copies.delete(edited.from);
  return [...copies.values()];
}

/** Returns what a control shows and in which format, as a text that is equal for its copies. */
function sourceOf({ element }: Wrapper): string | undefined {
  const { dataBinding, date } = (element.sdtPr ?? {}) as Record<string, TypedElement | undefined>;
  if (!dataBinding) return undefined;
  // Each control can have prefixes of its own for the same namespaces.
  const path = String(dataBinding.xpath).replace(/([/@])[^/@:]+:/g, "$1");
  return JSON.stringify([dataBinding.storeItemID, path, date?.dateFormat]);
}

/** Returns the text nodes and the like in a control, without the mark of its last paragraph. */
function textsIn({ from, to }: ControlContent): ModelTreeNode[] {
  const content = [...nodesBetween(from, to)].filter((node) => node.length > 0 && !node.del);
  return ParagraphGlyphIdentity.is(content.at(-1)) ? content.slice(0, -1) : content;
}

/** Returns `undefined` if there is something else than text. */
function textOf(content: readonly ModelTreeNode[]): string | undefined {
  return content.every(TextIdentity.is) ? content.map(({ value }) => value).join("") : undefined;
}

/** The formatting of the text that a control had last, by the start of its content, for when it has been emptied. */
const lastProps = new WeakMap<ModelTreeNode, RunProps>();

function replaceText(control: ControlContent, text: string): void {
  const content = textsIn(control);
  if (textOf(content) === text) return;
  const { from, to } = control;
  const [first, last] = [content[0], content.at(-1)];
  const end = to.isSentinel ? endOf(to.parent!).node : to;
  if (first) lastProps.set(from, lookOf(first)());
  if (text) {
    const node = withRunProps(TextNode.new({ value: text }), lastProps.get(from) ?? lookOf(end)());
    if (last) edit().addToElement(last, node);
    else edit().addToElement(end, node, "prev");
  }
  for (const node of content) edit().deleteElement(node);
}
