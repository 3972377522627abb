import type { Task } from "@zorvy/utils";
import type { NamespaceContext } from "../names/namespaces.ts";
import type { OOJSON } from "../OOJSON.ts";
import { WrittenNames } from "./WrittenNames.ts";
import { XmlOutput } from "./XmlOutput.ts";
import { XmlWriter } from "./XmlWriter.ts";

/** Elements that are looked through between two pauses: a few milliseconds' work. */
const NOTED_PER_STEP = 20_000;

/** Writes the children of one element that would be too many for a tree. */
export interface ContentWriter {
  /** The element of the tree that they stand in, before its own children. */
  readonly parent: OOJSON;
  /** Trees that use every prefix that `write` will use beside the parent's: the root has to declare them first. */
  readonly samples: Iterable<OOJSON>;
  write(writer: XmlWriter): Task<void>;
}

/** An element whose children are being written. */
interface OpenElement {
  children: OOJSON[];
  next: number;
}

/** Writes element trees as the text of XML parts. */
export class Json2Xml {
  constructor(private readonly reportUnknownPrefix: (prefix: string) => void) {}

  encode(root: OOJSON, context: NamespaceContext): string {
    const decoder = new TextDecoder();
    let text = "";
    for (const piece of this.encodeDeferred(root, context)) text += decoder.decode(piece, { stream: true });
    return text;
  }

  /**
   * The UTF-8 bytes of a part, in pieces that take a few milliseconds each, some of them empty. Between two pieces
   * other work may run, but not change the tree.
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

/** Writes on until a piece is full or everything is written; true if it stopped because it has begun `awaited`. */
function fillPiece(writer: XmlWriter, output: XmlOutput, open: OpenElement[], awaited: OOJSON | undefined): boolean {
  while (!output.isReady && open.length > 0) {
    const parent = open[open.length - 1]!;
    const child = parent.children[parent.next++];
    if (child === undefined) {
      open.pop();
      if (open.length > 0) writer.close();
      continue;
    }
    writer.begin(child);
    if (child.c_ === undefined && child !== awaited) writer.close();
    else open.push({ children: child.c_ ?? [], next: 0 });
    if (child === awaited) return true;
  }
  return false;
}
