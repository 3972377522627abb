// For pages only: what connects observable state to components.

export { observer } from "mobx-react-lite";
export { type ArgumentCell, createInstanceHook } from "./createInstanceHook.ts";
