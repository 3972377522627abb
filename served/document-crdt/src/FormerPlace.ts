import {
  currentSelection,
  editorSelection,
  followSelection,
  type NodeRef,
  offsetOf,
  paragraphOf,
  selectedWords,
  type TreeInstruction,
  type UpdateSelection,
} from "@zorvy/document-editor/editing";
import { type EventManager, removedLetters, undoneLetters } from "@zorvy/egwalker";
import { modelNodeRegistry, TextIdentity } from "@zorvy/zizove";
import { areSettled } from "./areSettled.ts";
import { controlsOfWords, isCuttingOut } from "./controlsOfWords.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import type { KeptLetters, KeptSelection } from "./replica/KeptPlaces.ts";
import { letterBehind, textOf } from "./replica/letterBeside.ts";
import { TableColumns } from "./replica/TableColumns.ts";

/** Who pauses for longer sees what others have done. */
const PAUSE_MS = 2_000;

/** Where the user was, and the latest events that he knew. */
export interface Place {
  readonly selection: UpdateSelection;
  readonly frontier: readonly string[];
  readonly kept: KeptSelection;
  readonly paragraphs: readonly NodeRef[];
  /** What he had selected. Nothing of a caret. */
  readonly words: string;
  /** What the first of them stood in. */
  readonly holder: NodeRef;
  /** Whether he was in the midst of writing. */
  readonly isWriting: boolean;
  /** When others took it away, or began to change what is there. */
  since: number;
  /** Whether he was about to write. */
  readonly isActive: boolean;
  /** The letter behind which he was. At the start of a text, that in front of which he was. */
  readonly letter: KeptLetters | undefined;
  /** Whether that was struck out already. */
  readonly wasStruck: boolean;
  /** Whether others have taken the paragraphs away. */
  isGone: boolean;
  /** Whether they have cut out the words where he was, or deleted those that he was typing. */
  isCutOff: boolean;
  /** Whether they have cut out all around the letter that he has written last, which they didn't know. */
  isCutAround: boolean;
  /** Whether there can be another paragraph in their place. A row that is gone comes back for what he writes there. */
  isOpenBeside: boolean;
}

/**
 * Knows where the user was when others deleted the paragraph, or cut it out to put it elsewhere. His caret has come to stand in another one then,
 * and until he has had time to see that, or goes somewhere himself, nothing that he types is meant for that. Nor is it meant for what others have
 * written into the words that he had selected, or in their place.
 */
export class FormerPlace {
  #watched: Place | undefined;
  /** When the user came here, or changed something last. */
  #activeAt = performance.now();
  /** Whether he has done nothing since but write. */
  #hasWritten = false;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /**
   * Returns the place that a change is meant for. Nothing where all is as the user has left it, or he has had time to see where his caret is now.
   * What he types there still gets a paragraph of its own, if his is gone and there can be another one.
   */
  placeFor(isDeleting: boolean): Place | undefined {
    const place = this.#watched;
    if (place?.isGone && !isNew(place))
      return place.isOpenBeside && !isDeleting ? { ...place, isWriting: false } : undefined;
    const areWordsChanged = () => place?.words && (place.words !== selectedWords() || this.#isGoneOnWith(place));
    return place && (this.#isAway(place) || areWordsChanged()) ? place : undefined;
  }

  /** Whether others have gone on with the word at the end of what he has selected. */
  #isGoneOnWith({ frontier }: Place): boolean {
    const { to } = editorSelection.last;
    const next = TextIdentity.is(to.node) ? letterBehind({ id: to.node._id, index: offsetOf(to) }) : undefined;
    if (!next || !/^\p{P}?[\p{L}\p{N}]/u.test(textOf(next).value.slice(next.index))) return false;
    const typed = this.events.after(frontier).flatMap((id) => this.replica.typedBy(controlsOfWords(this.events, id)));
    return typed.some(({ id, index }) => id === next.id && index === next.index);
  }

  /** The latest events of the version in which the user means to undo these, as others have just taken away where he was. Nothing for the present. */
  versionToUndo(undone: readonly string[]): readonly string[] | undefined {
    const place = this.#watched;
    if (!place || !this.#isAway(place) || !(this.#isActive || isNew(place))) return undefined;
    const isLater = this.events.after(place.frontier).some((id) => undone.includes(id));
    return isLater || areSettled(this.events, undone) ? undefined : place.frontier;
  }

  get #isActive(): boolean {
    return performance.now() - this.#activeAt < PAUSE_MS;
  }

  /** Whether others have taken away the paragraphs where the user was. */
  get isGone(): boolean {
    return this.#watched?.isGone ?? false;
  }

  /** To be called when the user has changed something. */
  note(isWriting: boolean): void {
    this.#activeAt = performance.now();
    this.#hasWritten = isWriting;
    this.replica.places.isWordLeft = true;
  }

  /**
   * To be called before others' events are merged, which may be those that follow an older version. What it returns has to be called once the
   * selection has followed, and leads that back to its paragraph if it is there again.
   */
  watch(frontier: readonly string[] = this.events.currentFrontier): () => void {
    this.#watched ??= this.#present(frontier);
    return () => this.#follow();
  }

  /** The user has gone elsewhere. */
  leave(): void {
    this.note(false);
    this.#forget();
  }

  #forget(): void {
    this.#watched?.kept.release();
    this.#watched?.letter?.release();
    this.#watched = undefined;
  }

  #follow(): void {
    const place = this.#watched;
    if (!place) return;
    const [wasAway, wasGone] = [this.#isAway(place), place.isGone];
    // A paragraph that was joined with another one is still there.
    place.isGone = !place.paragraphs.some((id) => modelNodeRegistry.hasInModel(id) || this.replica.isJoined(id));
    if (place.isGone && !wasGone) place.since = performance.now();
    place.isOpenBeside = place.isGone && modelNodeRegistry.hasInModel(place.holder);
    this.#followCuts(place);
    if (this.#isAway(place)) return;
    if (wasAway) followSelection(place.kept.get());
    if (!place.words) this.#forget();
  }

  /** Whether others have taken away the place, or what is around it, and he may not have seen that. To his paragraph he returns however late. */
  #isAway(place: Place): boolean {
    const goesOnWithWord = place.isCutAround && place.isActive;
    return place.isGone || goesOnWithWord || ((place.isCutOff || place.isCutAround) && isNew(place));
  }

  #followCuts(place: Place): void {
    const { letter, frontier } = place;
    if (!letter) return;
    const later = this.events.after(frontier);
    const [text, index] = letter.get() ?? [];
    const isCutOut = () => later.some((id) => isCuttingOut(this.events, id));
    const isStruck = () => !place.wasStruck && this.replica.isStruck({ id: text!, index: index! });
    place.isCutOff =
      (place.isWriting && (text === undefined || isStruck()) && this.#areTaken(later)) ||
      (text === undefined && isCutOut());
    place.isCutAround = later.some((id) => {
      const removed = this.#isLeftOut(id) ? removedLetters(controlsOfWords(this.events, id)) : [];
      const beside = this.replica.placesOfRemoved(removed).filter((other) => other.id === text);
      return beside.some((other) => other.index <= index!) && beside.some((other) => other.index > index!);
    });
  }

  /** Whether somebody has deleted or rejected words. Of those that two have typed alike, only one goes, and the other stands for both. */
  #areTaken(later: readonly string[]): boolean {
    const made = later.filter((id) => !TableColumns.isFitting(id));
    return made.some((id) => undoneLetters(controlsOfWords(this.events, id)).removed.length > 0);
  }

  /** Whether an event has cut out what nobody has pasted yet. */
  #isLeftOut(id: string): boolean {
    return isCuttingOut(this.events, id) && !this.events.get(id)!.undoOf && !this.events.isUndone(id);
  }

  #keepLetter(): KeptLetters | undefined {
    const { caret } = editorSelection;
    if (!TextIdentity.is(caret?.node) || !caret.node.length) return undefined;
    const index = Math.max(offsetOf(caret) - 1, 0);
    return this.replica.places.keepLetters({ id: caret.node._id, index, text: caret.node.value[index]! });
  }

  #present(frontier: readonly string[]): Place {
    const selection = currentSelection();
    const { first, last } = editorSelection;
    const paragraphs = [first.from, last.to].map(paragraphOf);
    const isActive = this.#isActive;
    const letter = this.#keepLetter();
    const [text, index] = letter?.get() ?? [];
    return {
      selection,
      frontier,
      paragraphs: paragraphs.map(({ _id }) => _id),
      holder: paragraphs[0]!.parent!._id,
      isWriting: isActive && this.#hasWritten,
      since: performance.now(),
      isActive,
      letter,
      wasStruck: text !== undefined && this.replica.isStruck({ id: text, index: index! }),
      words: selectedWords(),
      isGone: false,
      isCutOff: false,
      isCutAround: false,
      isOpenBeside: false,
      kept: this.replica.places.keepSelection(selection, true),
    };
  }
}

function isNew({ since }: Place): boolean {
  return performance.now() - since < PAUSE_MS;
}
