import { layerStack } from "@zorvy/design-system/core";
import { useEffect } from "react";
import { hubStore } from "./HubStore.ts";
import { RecentList } from "./recent/RecentList.tsx";
import { Sidebar } from "./sidebar/Sidebar.tsx";

/** The start window's contents: commands and folders in a sidebar, and the recent files. */
export function Hub() {
  useEffect(() => {
    window.addEventListener("keydown", beginByKey);
    return () => window.removeEventListener("keydown", beginByKey);
  }, []);
  return (
    <div className="zrv-hub">
      <Sidebar />
      <RecentList />
    </div>
  );
}

/**
 * Handles the same keyboard shortcuts as the editors for a new document and for opening a file. Uses physical keys, so
 * that they work in every keyboard layout.
 */
function beginByKey({ code, ctrlKey, metaKey, altKey, shiftKey, repeat }: KeyboardEvent): void {
  if (!(ctrlKey || metaKey) || altKey || shiftKey || repeat || layerStack.hasModal) return;
  const [kind] = hubStore.kinds;
  if (code === "KeyO") hubStore.selectFile(null);
  else if (code === "KeyN" && kind !== undefined) hubStore.create(kind);
}
