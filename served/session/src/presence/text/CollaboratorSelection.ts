import { toRanges } from "@zorvy/document-editor/editing";
import { FollowedRanges, toCaretPosition } from "@zorvy/document-editor/view";
import type { Box } from "@zorvy/graphics";
import { caretBoxOf, type PageLayout, projectCursor } from "@zorvy/mapper";
import { Destroyable, observable, reaction } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import type { CursorLike, ModelTreeNode, Range } from "@zorvy/zizove";
import type { Collaborator } from "../Collaborator.ts";
import { isPositionRange } from "./isPositionRange.ts";

const NAMED_MS = 3000;

/** The selection of another user in this text document. It is adjusted to edits until the user shares a new one. */
export class CollaboratorSelection extends Destroyable {
  /** Whether the user's name is shown because their caret has just moved to this paragraph. */
  @observable.ref accessor isNameShown = false;
  readonly #followed = new FollowedRanges();

  constructor(readonly collaborator: Collaborator) {
    super();
    let stopTimer = () => {};
    this.onDestroy(() => {
      stopTimer();
      this.#followed.follow([]);
    });
    this.runInDestroyScope(() =>
      reaction(
        () => collaborator.path?.selection,
        (selection) => {
          const before = this.#paragraph;
          this.#followed.follow(Array.isArray(selection) ? toRanges(selection.filter(isPositionRange)) : []);
          // Don't show the name while the user types, because it would cover the line above.
          if (this.#paragraph === before) return;
          this.isNameShown = true;
          stopTimer();
          stopTimer = startTimer(() => {
            this.isNameShown = false;
          }, NAMED_MS);
        },
        { fireImmediately: true },
      ),
    );
  }

  get ranges(): readonly Range[] {
    return this.#followed.ranges;
  }

  /** The end of the selection that moves when it is extended. */
  get caret(): CursorLike | undefined {
    const last = this.ranges.at(-1);
    return last && (last.isCellRange ? last.head : toCaretPosition(last.head));
  }

  get #paragraph(): ModelTreeNode | undefined {
    return this.caret?.node.effectiveParent;
  }

  /** Returns the box of the caret on a page, or `undefined` if it is elsewhere. The box has no width. */
  caretBoxOn(page: PageLayout): Box | undefined {
    const { caret } = this;
    const shown = caret && !caret.node.destroyed ? projectCursor([page], caret) : undefined;
    return shown && caretBoxOf(shown);
  }
}
