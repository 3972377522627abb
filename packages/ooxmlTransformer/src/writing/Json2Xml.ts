import type { Task } from "@zorvy/utils";
import type { NamespaceContext } from "../names/namespaces.ts";
import type { OOJSON } from "../OOJSON.ts";
import { WrittenNames } from "./WrittenNames.ts";
import { XmlOutput } from "./XmlOutput.ts";
import { XmlWriter } from "./XmlWriter.ts";

/** Elements that are checked between two pauses, which takes a few milliseconds. */
const NOTED_PER_STEP = 20_000;

/** Writes the children of one element, if there are too many for a tree. */
export interface ContentWriter {
  /** The element in the tree to which the children are added, before its own. */
  readonly parent: OOJSON;
  /** Trees that use all prefixes that `write` will use, because the root element must declare them first. */
  readonly samples: Iterable<OOJSON>;
  write(writer: XmlWriter): Task<void>;
}

/** An element whose children are being written. */
interface OpenElement {
  children: OOJSON[];
  next: number;
}

/** Converts element trees to the text of XML parts. */
export class Json2Xml {
  constructor(private readonly reportUnknownPrefix: (prefix: string) => void) {}

  encode(root: OOJSON, context: NamespaceContext): string {
    const decoder = new TextDecoder();
    let text = "";
    for (const piece of this.encodeDeferred(root, context)) text += decoder.decode(piece, { stream: true });
    return text;
  }

  /**
   * Returns the UTF-8 bytes of a part in pieces, of which some are empty. Each takes a few milliseconds. Other work may
   * run in between, but must not change the tree.
   */
  *encodeDeferred(root: OOJSON, context: NamespaceContext, content?: ContentWriter): Generator<Uint8Array, void> {
    const names = new WrittenNames(context, this.reportUnknownPrefix);
    const pending = [...(content?.samples ?? []), root];
    while (pending.length > 0) {
      for (let count = 0; count < NOTED_PER_STEP && pending.length > 0; count++) {
        const element = pending.pop()!;
        names.note(element);
        for (let i = (element.c_?.length ?? 0) - 1; i >= 0; i--) pending.push(element.c_![i]!);
      }
      yield new Uint8Array();
    }
    const output = new XmlOutput();
    const writer = new XmlWriter(output, names);
    const open: OpenElement[] = [{ children: [root], next: 0 }];
    output.markup('<?xml version="1.0" encoding="UTF-8"?>');
    while (open.length > 0) {
      if (fillPiece(writer, output, open, content?.parent))
        for (const _ of content!.write(writer)) yield* output.take();
      yield* output.take(open.length === 0);
    }
  }
}

/**
 * Writes until a piece is full or everything is written. Returns `true` if it has stopped because it has opened
 * `awaited`.
 */
function fillPiece(writer: XmlWriter, output: XmlOutput, open: OpenElement[], awaited: OOJSON | undefined): boolean {
  while (!output.isReady && open.length > 0) {
    const parent = open[open.length - 1]!;
    const child = parent.children[parent.next++];
    if (child === undefined) {
      open.pop();
      if (open.length > 0) writer.close();
      continue;
    }
    if (child.__encoded) {
      writer.encoded(child.__encoded);
      continue;
    }
    writer.begin(child);
    if (child.c_ === undefined && child !== awaited) writer.close();
    else open.push({ children: child.c_ ?? [], next: 0 });
    if (child === awaited) return true;
  }
  return false;
}
