/** Messages of the shell's own script in a page to the main process. Messages of ports are sent separately. */
export type BridgeMessage =
  | { kind: "port"; id: string; channel: string; message: unknown }
  | { kind: "size"; width: number; height: number }
  | { kind: "focus"; focused: boolean }
  /**
   * The user has pressed a key. `writes` means that the key is one that users press while typing without looking at the
   * screen.
   */
  | { kind: "key"; writes: boolean }
  | { kind: "title"; title: string };

/** The function in the bridge's isolated world that sends the messages. */
export const BRIDGE_BINDING = "tellShell";

/** The name of the bridge's isolated world in each document. */
export const BRIDGE_WORLD = "bridge";

/** The event with which the bridge passes a value to the page. Its detail is the JSON string of [name, value]. */
export const EXPOSE_EVENT = "shell:expose";
