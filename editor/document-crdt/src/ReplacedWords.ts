import type { TreeInstruction } from "@zorvy/document-editor/editing";
import { type EditEvent, type EventManager, removedLetters } from "@zorvy/egwalker";
import type { DocumentReplica } from "./replica/DocumentReplica.ts";
import { findTextsBeside } from "./replica/findTextsBeside.ts";

/**
 * Knows which words the user has replaced while others did the same, so that both new ones stand side by side. That is told to whose edit came
 * later at the server, and to nobody else: he gets the others' edits before his own one is stored.
 */
export class ReplacedWords {
  /** The user's events that the server has yet to store. */
  readonly #unstored = new Set<string>();
  /** What has met since the user was told of it, and what both have done since. */
  #meeting: { readonly own: Set<string>; readonly others: Set<string> } | undefined;

  constructor(
    private readonly events: EventManager<TreeInstruction, never>,
    private readonly replica: DocumentReplica,
  ) {}

  /** Has to be told of each event of the user. */
  note({ id }: EditEvent<TreeInstruction>): void {
    this.#unstored.add(id);
    this.#meeting?.own.add(id);
  }

  /** The server has these events. */
  confirm(ids: readonly string[]): void {
    for (const id of ids) this.#unstored.delete(id);
  }

  /** To be called when others' events have been merged. Returns whether they are the first ones that meet own ones. */
  meet(received: readonly string[]): boolean {
    const others = received.filter((id) => !this.#unstored.has(id));
    if (this.#meeting) for (const id of others) this.#meeting.others.add(id);
    if (this.#meeting || !this.#unstored.size) return false;
    const removed = new Set(this.#removedBy(this.#unstored));
    if (!removed.size || !this.#removedBy(others).some((letters) => removed.has(letters))) return false;
    this.#meeting = { own: new Set(this.#unstored), others: new Set(others) };
    return true;
  }

  /** Returns what others have put beside the user's words since he was told the last time, each text once. */
  take(): string[] {
    if (!this.#meeting) return [];
    const typedBy = (ids: Iterable<string>) =>
      Array.from(ids).flatMap((id) => this.replica.typedBy(this.events.controlsOf(id)));
    const texts = findTextsBeside(typedBy(this.#meeting.own), typedBy(this.#meeting.others));
    this.#meeting = undefined;
    return [...new Set(texts)];
  }

  #removedBy(ids: Iterable<string>): object[] {
    return Array.from(ids).flatMap((id) => removedLetters(this.events.controlsOf(id)));
  }
}
