import type { PositionRange } from "@zorvy/document-editor/editing";
import {
  findAncestor,
  type ModelTreeNode,
  modelNodeRegistry,
  ParagraphIdentity,
  TableRowIdentity,
} from "@zorvy/zizove";
import { FollowedWords, textsIn, wordsIn } from "./FollowedWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";

/** What words can be left alone in. */
export const HOLDERS = [ParagraphIdentity, TableRowIdentity];

/** Words of the user that others have left without what was around them. */
export interface LeftWords {
  /** What is left of them now. */
  readonly text: string;
  /** Where they are now. Nothing once that is settled. */
  readonly range: PositionRange | undefined;
}

/** The user's words in a paragraph or a row of which other users have deleted all the rest. */
export class RemainingWords implements LeftWords {
  readonly #words: FollowedWords;
  /** How much stood there when others' latest edits came. */
  #length = 0;
  #isSettled = false;

  constructor(
    paragraph: ModelTreeNode,
    private readonly kind: (typeof HOLDERS)[number],
    replica: DocumentReplica,
    /** Whether what was there before is back beside their paragraph. */
    private readonly isBack: () => boolean = () => false,
  ) {
    this.#words = new FollowedWords(wordsIn(paragraph), replica);
  }

  get text(): string {
    return this.#words.textNow;
  }

  /** Where they are now. Nothing once they are gone, or others have put something beside them, such as what was there before. */
  get range(): PositionRange | undefined {
    return this.#isSettled ? undefined : this.#words.range;
  }

  /** To be called before others' events are merged. The user himself may have gone on writing there. */
  notePlace(): void {
    this.#length = this.#measure();
  }

  /** To be called when they have been merged. Returns whether the words are still alone. */
  meet(): boolean {
    if (this.range && this.#measure() <= this.#length && !this.isBack()) return true;
    this.#isSettled = true;
    this.#words.release();
    return false;
  }

  #measure(): number {
    const text = modelNodeRegistry.get(this.range?.[0][0] ?? "");
    const holder = text && findAncestor(text, this.kind.is);
    return holder ? textsIn(holder).reduce((sum, { length }) => sum + length, 0) : 0;
  }
}
