import { layerStack } from "@zorvy/design-system/core";
import { useEffect } from "react";
import { hubStore } from "./HubStore.ts";
import { RecentList } from "./recent/RecentList.tsx";
import { Sidebar } from "./sidebar/Sidebar.tsx";

/** Ways to begin at the side, and the work of the last days beside them. */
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

/** The keys of the editors for a new document and for another file. Like those, they go by their place. */
function beginByKey({ code, ctrlKey, metaKey, altKey, shiftKey, repeat }: KeyboardEvent): void {
  if (!(ctrlKey || metaKey) || altKey || shiftKey || repeat || layerStack.hasModal) return;
  const [kind] = hubStore.kinds;
  if (code === "KeyO") hubStore.selectFile(null);
  else if (code === "KeyN" && kind !== undefined) hubStore.create(kind);
}
