// Connects observable state to components. Only for renderers.

export { observer } from "mobx-react-lite";
export { type ArgumentCell, createInstanceHook } from "./createInstanceHook.ts";
