/*
 * Shows two panes through the same code, each bound to its own store and region. A pane is
 * rendered only while its store has `sidebarData`, and its close button calls that store.
 */
import { SidebarPanel, useFocusReturn, useInitialFocus } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { OptionalUi } from "../OptionalUi.ts";
import { Region } from "../RegionNavigation.ts";
import { leftPaneStore, type SidebarData, type SidebarStore, sidebarStore } from "../SidebarStore.ts";

export const LeftPane = () => <SidePane store={leftPaneStore} className="zrv-left-pane" region={Region.LeftPane} />;

export const Sidebar = () => <SidePane store={sidebarStore} className="zrv-sidebar" region={Region.Sidebar} />;

interface SidePaneProps {
  store: SidebarStore;
  className: string;
  region: Region;
}

const SidePane = observer(
  (props: SidePaneProps) => props.store.sidebarData && <OpenPane {...props} panel={props.store.sidebarData} />,
);

/**
 * Separate from `SidePane` so that the focus hooks run only while a panel is open. When another
 * panel replaces the open one, the `aside` stays, but the key gives the new body a fresh state.
 */
function OpenPane({ store, className, region, panel }: SidePaneProps & { panel: SidebarData }) {
  useFocusReturn();
  const { id, title, component: Body, footer: Footer, isBare } = panel;
  return (
    <aside ref={useInitialFocus(panel)} className={className} aria-label={title} data-region={region}>
      <SidebarPanel title={title} onClose={store.close} footer={Footer && <Footer />} isBare={isBare} testId={id}>
        <OptionalUi key={id ?? title} name={id ?? title}>
          <Body />
        </OptionalUi>
      </SidebarPanel>
    </aside>
  );
}
