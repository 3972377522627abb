/** An effect of an event on a replica, which can be taken out and applied again. */
export interface Control {
  /** Takes the effect out temporarily, while events are merged whose authors didn't know it. */
  retreat(): void;
  advance(): void;
  /** Removes the effect permanently. */
  discard(): void;
  /** Makes the effect permanent. */
  release(): void;
  /**
   * Reverts the effect, for an event that undoes this one. Returns `undefined` if the control is released, discarded or
   * retreated.
   */
  undo(): Control | undefined;
  /**
   * Adds the control to the set of its event. Controls that are later cloned from it, because its target is divided,
   * are added as well.
   */
  collectToSet(set: Set<Control>): void;
}
