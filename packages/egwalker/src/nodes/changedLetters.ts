import type { Control } from "../controls/Control.ts";
import type { CounterKey } from "../controls/ControlledValue.ts";
import { DeltaControl } from "../controls/DeltaControl.ts";
import { TextSpan } from "./TextSpan.ts";
import type { TextStore } from "./TextStore.ts";

/** Letters that the document shows, in the text that has them now. */
export interface TypedLetters {
  readonly id: string;
  readonly index: number;
  readonly text: string;
}

/** What an event has typed, as far as it is there. */
export function typedLetters(controls: Iterable<Control>, texts: TextStore): TypedLetters[] {
  return spansOf(controls, ["incCounter"]).flatMap((span) => {
    if (!span.exists || !span.item.sequence) return [];
    const { node, index } = texts.placeOf({ item: span.item, offset: 0 });
    return node.deepExists ? { id: node.id, index, text: span.text } : [];
  });
}

/** What an event has deleted, or proposes to delete. Two events that have done so with the same letters have some of these in common. */
export function removedLetters(controls: Iterable<Control>): object[] {
  return spansOf(controls, ["decCounter", "rejectCounter", "settleCounter", "proposeCounter"]);
}

/** The letters of which the event has more of a counter, unless that was undone. */
function spansOf(controls: Iterable<Control>, keys: readonly CounterKey[]): TextSpan[] {
  return Array.from(controls).flatMap((control) => {
    const isMeant = control instanceof DeltaControl && control.amount > 0 && keys.includes(control.key);
    return isMeant && control.target instanceof TextSpan ? control.target : [];
  });
}
