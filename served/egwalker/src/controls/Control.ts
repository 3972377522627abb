/** Something that an event has done, which can be taken out of effect and put back. */
export interface Control {
  /** Takes it out of effect while events are merged that don't know of it. */
  retreat(): void;
  advance(): void;
  /** Takes it back for good. */
  discard(): void;
  /** Makes it permanent. */
  release(): void;
  /** Does the opposite, for an event that undoes this one. Nothing when the control has ended or is out. */
  undo(): Control | undefined;
  /** Puts it into the set of its event. What is made of it later, when its target is divided, joins it there. */
  collectToSet(set: Set<Control>): void;
}
