import type { NodeRef, PositionRange } from "@zorvy/document-editor/editing";
import { type ModelTreeNode, nodesBetween, TextIdentity, type TextNode } from "@zorvy/zizove";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import type { KeptPlaces, Letters } from "./replica/KeptPlaces.ts";

/** Words that can be found through all that is merged until they are released. */
export class FollowedWords {
  /** What they said at first. */
  readonly text: string;
  readonly #letters: readonly ReturnType<KeptPlaces["keepLetters"]>[];

  constructor(letters: readonly Letters[], replica: DocumentReplica) {
    this.text = letters.map(({ text }) => text).join("");
    this.#letters = letters.map((stretch) => replica.places.keepLetters(stretch));
  }

  get textNow(): string {
    const text = this.#letters.map((stretch) => stretch.read()).join("");
    return text && text + this.#letters.at(-1)!.readRest();
  }

  /** The texts in which they begin and end, each stretch of them. */
  get holders(): NodeRef[] {
    return this.#letters.flatMap((stretch) => stretch.holders());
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

/** All words of a paragraph, or of something larger. */
export function wordsIn(holder: ModelTreeNode): Letters[] {
  return textsIn(holder).flatMap(({ _id: id, value: text }) => (text ? { id, index: 0, text } : []));
}

export function textsIn({ head, tail }: ModelTreeNode): TextNode[] {
  return [...nodesBetween(head!, tail!)].filter(TextIdentity.is);
}
