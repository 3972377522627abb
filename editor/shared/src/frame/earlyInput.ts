import { mayWrite } from "../input/keyOf.ts";

/** What the user has typed before the page had its editor. */
export interface EarlyInput {
  readonly events: readonly (KeyboardEvent | InputEvent | CompositionEvent)[];
  end(): void;
}

/**
 * The pages run this before anything of them is shown, and browsers let nobody type before. It is all that they have
 * until their editor is loaded, so it has to stay small. A `HeldInput` finds there what it has kept.
 */
function keepEarlyInput(): EarlyInput {
  const events: (KeyboardEvent | InputEvent | CompositionEvent)[] = [];
  const ended = new AbortController();
  const hear = <Type extends keyof WindowEventMap>(type: Type, listener: (event: WindowEventMap[Type]) => void) =>
    window.addEventListener(type, listener, { capture: true, signal: ended.signal });
  const keepFocus = () => document.querySelector<HTMLElement>(".zrv-held-input")?.focus();
  hear("mouseup", keepFocus);
  hear("keydown", keepFocus);
  hear("keydown", (event) => {
    events.push(event);
    // A page whose scripts don't come can still be loaded again.
    if (!mayWrite(event) && event.code !== "F5") event.preventDefault();
  });
  hear("beforeinput", (event) => {
    if (event.inputType !== "insertText") return;
    event.preventDefault();
    events.push(event);
  });
  hear("compositionend", (event) => events.push(event));
  return { events, end: () => ended.abort() };
}

Object.assign(globalThis, { earlyInput: keepEarlyInput() });
