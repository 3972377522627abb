import type { TreeInstruction } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import { AcceptedChanges } from "./AcceptedChanges.ts";
import { CommentEdits } from "./CommentEdits.ts";
import { FieldUpdates } from "./FieldUpdates.ts";
import { FormerPlace } from "./FormerPlace.ts";
import { InterruptedSentences } from "./InterruptedSentences.ts";
import { LinkEdits } from "./LinkEdits.ts";
import { MoveConflicts } from "./MoveConflicts.ts";
import { RejectedChanges } from "./RejectedChanges.ts";
import { RejectedParagraphs } from "./RejectedParagraphs.ts";
import { ReplaceConflicts } from "./ReplaceConflicts.ts";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { SurroundingDeletions } from "./SurroundingDeletions.ts";

/** What the user has done, as far as he has to hear what others make of it without knowing it. */
export class UserEdits {
  readonly comments: CommentEdits;
  readonly links: LinkEdits;
  readonly acceptedChanges: AcceptedChanges;
  readonly rejectedChanges: RejectedChanges;
  readonly rejectedParagraphs: RejectedParagraphs;
  readonly replaceConflicts: ReplaceConflicts;
  readonly surroundingDeletions: SurroundingDeletions;
  readonly moveConflicts: MoveConflicts;
  readonly fieldUpdates: FieldUpdates;
  readonly formerPlace: FormerPlace;
  readonly interruptedSentences: InterruptedSentences;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    replica: DocumentReplica,
  ) {
    this.comments = new CommentEdits(events);
    this.links = new LinkEdits(events);
    this.acceptedChanges = new AcceptedChanges(events);
    this.rejectedChanges = new RejectedChanges(events, replica);
    this.rejectedParagraphs = new RejectedParagraphs(events, replica);
    this.replaceConflicts = new ReplaceConflicts(events, replica);
    this.surroundingDeletions = new SurroundingDeletions(events, replica);
    this.moveConflicts = new MoveConflicts(events, replica);
    this.fieldUpdates = new FieldUpdates(events, replica);
    this.formerPlace = new FormerPlace(events, replica);
    this.interruptedSentences = new InterruptedSentences(events, replica);
  }

  /** Has to be told of each event of the user. */
  note(event: EditEvent<TreeInstruction>): void {
    this.comments.note(event);
    this.links.note(event);
    this.acceptedChanges.note(event);
    this.rejectedChanges.note(event);
    this.replaceConflicts.note(event);
    this.surroundingDeletions.note(event);
    this.moveConflicts.note(event);
    this.fieldUpdates.note(event);
  }

  /** To be called before others' events are merged, which may be those that follow an older version. */
  notePlaces(frontier: readonly string[] = this.events.currentFrontier): void {
    this.links.notePlaces();
    this.surroundingDeletions.notePlaces();
    this.moveConflicts.notePlaces();
    this.interruptedSentences.notePlaces(frontier);
    this.rejectedParagraphs.notePlaces(frontier);
  }

  /** The server has stored these events. What comes from others now is later. */
  confirm(ids: readonly string[]): void {
    this.replaceConflicts.confirm(ids);
    this.fieldUpdates.confirm(ids);
  }
}
