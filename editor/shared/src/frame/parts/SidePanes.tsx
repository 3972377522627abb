import { SidebarPanel } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { documentFocus } from "../../input/DocumentFocus.ts";
import { OptionalUi } from "../OptionalUi.ts";
import { Region } from "../RegionNavigation.ts";
import { leftPaneStore, type SidebarStore, sidebarStore } from "../SidebarStore.ts";

export const LeftPane = () => <SidePane store={leftPaneStore} className="zrv-left-pane" region={Region.LeftPane} />;

export const Sidebar = () => <SidePane store={sidebarStore} className="zrv-sidebar" region={Region.Sidebar} />;

const SidePane = observer(
  ({ store, className, region }: { store: SidebarStore; className: string; region: Region }) => {
    if (!store.sidebarData) return null;
    const { id, title, component: Body, footer: Footer, isBare } = store.sidebarData;
    return (
      <aside ref={returnFocusAtEnd} className={className} aria-label={title} data-region={region}>
        <SidebarPanel title={title} onClose={store.close} footer={Footer && <Footer />} isBare={isBare} testId={id}>
          <OptionalUi key={id ?? title} name={id ?? title}>
            <Body />
          </OptionalUi>
        </SidebarPanel>
      </aside>
    );
  },
);

function returnFocusAtEnd(pane: HTMLElement): () => void {
  return () => {
    if (pane.contains(document.activeElement)) documentFocus.focus();
  };
}
