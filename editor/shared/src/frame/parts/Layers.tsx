/*
 * Mounts the layers above the page and lets the context menu follow `contextMenuStore`: it is
 * rendered while `opened` is set there, and any change of its open state closes it through the
 * store.
 */
import { ContextMenu, Overlays } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { toMenuEntries } from "../../actions/toMenuEntries.ts";
import { contextMenuStore } from "../ContextMenuStore.ts";
import { joinGroups } from "./joinGroups.ts";
import { t } from "./messages.ts";

/** The context menu, the dialog and the tooltips above the page. */
export function Layers() {
  // `void` drops the mark that the call returns, because React would take it for a cleanup
  // function.
  useEffect(() => void performance.mark("frame-shown"), []);
  return (
    <>
      <DocumentMenu />
      <Overlays />
    </>
  );
}

const DocumentMenu = observer(() => {
  const { opened } = contextMenuStore;
  if (!opened) return null;
  return (
    <ContextMenu
      isOpen
      anchor={opened.anchor}
      label={t("context_menu")}
      testId="context-menu"
      items={() => toMenuEntries(joinGroups(opened.groups), "ContextMenu")}
      onOpenChange={() => contextMenuStore.close()}
    />
  );
});
