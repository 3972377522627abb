/*
 * Chooses the active tab of a window and draws its blocks, each in its own `PluginBlock`, so one
 * that fails leaves the others visible. The choice is read from the preferences at mount, then
 * kept in local state and stored at each change.
 */
import { Tabs } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { devtools } from "../host/DevtoolsHost.ts";
import { devtoolsPreferences } from "../host/devtoolsPreferences.ts";
import { PluginBlock } from "./PluginBlock.tsx";
import { useScrollMemory } from "./useScrollMemory.ts";

/** Shows the tabs of a window. If there is only one, the list of tabs is left out. */
export const WindowTabs = observer(({ windowId, title }: { windowId: string; title: string }) => {
  const tabs = devtools.tabsOf(windowId);
  const [chosen, setChosen] = useState(() => devtoolsPreferences.get("activeTab", windowId));
  // If nothing is stored, or the stored tab isn't registered, the first one is shown. The choice
  // itself isn't overwritten, so its tab becomes active once it appears.
  const active = tabs.find((tab) => tab.id === chosen) ?? tabs[0];
  if (!active) return null;
  // The key mounts a new page for each tab, so the scroll memory of one isn't carried over to
  // another.
  const page = <TabPage key={active.id} windowId={windowId} tabId={active.id} />;
  if (tabs.length === 1) return page;
  return (
    <Tabs
      label={title}
      items={tabs.map((tab) => ({ itemKey: tab.id, label: tab.title, testId: tab.id }))}
      selectedKey={active.id}
      onChange={(id) => {
        setChosen(id);
        devtoolsPreferences.set(["activeTab", windowId], id);
      }}
    >
      {page}
    </Tabs>
  );
});

const TabPage = observer(({ windowId, tabId }: { windowId: string; tabId: string }) => {
  const scroller = useScrollMemory(["scroll", windowId, tabId]);
  return (
    <div ref={scroller} className="zrv-devtools-page">
      <div>
        {devtools.blocksOf(tabId).map(({ key, render }) => (
          <PluginBlock key={key} render={render} />
        ))}
      </div>
    </div>
  );
});
