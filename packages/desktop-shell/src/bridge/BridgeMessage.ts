/** What the shell's own script in a page tells the main process, besides the ports' content. */
export type BridgeMessage =
  | { kind: "port"; id: string; channel: string; message: unknown }
  | { kind: "size"; width: number; height: number }
  | { kind: "focus"; focused: boolean }
  /**
   * The user has pressed a key. `writes` says whether it is one that he may press while he types without looking at the
   * screen.
   */
  | { kind: "key"; writes: boolean }
  | { kind: "title"; title: string };

/** Through which function of the bridge's script world the messages go. */
export const BRIDGE_BINDING = "tellShell";

/** The script world of the bridge, in each document. */
export const BRIDGE_WORLD = "bridge";

/** With this event the bridge gives the page a value; its detail is the JSON text of [name, value]. */
export const EXPOSE_EVENT = "shell:expose";
