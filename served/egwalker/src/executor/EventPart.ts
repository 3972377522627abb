import type { Control } from "../controls/Control.ts";
import { UndoPermission } from "../controls/UndoPermission.ts";

/** What an event does to one thing that later events may do anew, such as the update of a field, or all the rest of it. */
export class EventPart {
  readonly controls = new Set<Control>();
  readonly permission = new UndoPermission();
  readonly undoneBy: EventPart[] = [];

  constructor(readonly event: string) {}

  add(controls: Iterable<Control>): void {
    for (const control of controls) control.collectToSet(this.controls);
  }
}
