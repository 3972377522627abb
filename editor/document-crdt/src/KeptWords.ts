import type { PositionRange } from "@zorvy/document-editor/editing";
import { type ModelTreeNode, nodesBetween, TextIdentity, type TextNode } from "@zorvy/zizove";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import type { KeptPlaces } from "./replica/KeptPlaces.ts";

/** The words of a paragraph or something larger, which can be found through all that is merged until they are released. */
export class KeptWords {
  readonly text: string;
  readonly #letters: readonly ReturnType<KeptPlaces["keepText"]>[];

  constructor(holder: ModelTreeNode, replica: DocumentReplica) {
    const texts = textsIn(holder).filter(({ length }) => length);
    this.text = texts.map(({ value }) => value).join("");
    this.#letters = texts.map(({ _id }) => replica.places.keepText(_id));
  }

  /** The place in front of the first letter that is left. */
  get range(): PositionRange | undefined {
    for (const text of this.#letters) {
      const place = text.get();
      if (place) return [place, place];
    }
    return undefined;
  }

  release(): void {
    for (const text of this.#letters) text.release();
  }
}

export function textsIn({ head, tail }: ModelTreeNode): TextNode[] {
  return [...nodesBetween(head!, tail!)].filter(TextIdentity.is);
}
