// Connects observable state to components. Only for pages.

export { observer } from "mobx-react-lite";
export { type ArgumentCell, createInstanceHook } from "./createInstanceHook.ts";
