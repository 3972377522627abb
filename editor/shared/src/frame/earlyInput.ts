import { canInsertCharacter } from "../input/keyNameOf.ts";

/** Input from before the editor was loaded. */
export interface EarlyInput {
  readonly events: readonly (KeyboardEvent | InputEvent | CompositionEvent)[];
  end(): void;
}

/**
 * Records keys and text until the editor is loaded; `HeldInput` then takes them over. The index.html runs this script
 * before anything is displayed, so it must stay small.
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
    // F5 must still work if the scripts fail to load.
    if (!canInsertCharacter(event) && event.code !== "F5") event.preventDefault();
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
