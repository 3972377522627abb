/*
 * Lays out the bars, side panels and slots around the document, or replaces them all with an error
 * screen once the app is stopped. `Part` reads `frameStore.parts`, so a bar fills in when
 * `frameStore.show` adds its component, while the containers at the top and bottom exist from the
 * first render. Right-clicks bubble up to `main`, whose handler passes those on the document to
 * `contextMenuStore`.
 */
import { observer } from "@zorvy/signals/react";
import type { MouseEvent, ReactNode } from "react";
import { appStore } from "../app/AppStore.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";
import { StartingScreen } from "../starting/StartingScreen.tsx";
import { contextMenuStore } from "./ContextMenuStore.ts";
import { type FrameParts, frameStore } from "./FrameStore.ts";
import { OptionalUi } from "./OptionalUi.ts";
import { Region } from "./RegionNavigation.ts";
import { Slot } from "./Slot.tsx";

const ErrorScreen = lazyComponent(() => import("../starting/ErrorScreen.tsx"), "ErrorScreen");

/**
 * The layout of an editor around its document. Without children, it shows the starting screen. The bars are empty until
 * `frameStore.show` has loaded them, like in the index.html.
 */
export const EditorPage = observer(({ children }: { children: ReactNode }) => {
  if (appStore.isStopped) return <ErrorScreen />;
  return (
    <div className="zrv-editor" data-testid="editor">
      <header className="zrv-top">
        <div className="zrv-header" data-region={Region.Header}>
          <Part name="Header" />
        </div>
        <div className="zrv-toolbar" data-region={Region.Toolbar}>
          <Part name="MainToolbar" />
        </div>
        <div className="zrv-banners" data-region={Region.Banners}>
          {children && <Slot name="banners" />}
        </div>
      </header>
      <div className="zrv-desk">
        <Part name="LeftPane" />
        <main className="zrv-document" data-region={Region.Document} onContextMenu={openContextMenu}>
          {children ? <Document>{children}</Document> : <StartingScreen />}
          <Part name="Toasts" />
        </main>
        <Part name="Sidebar" />
        <Part name="Layers" />
        {children && <Slot name="overPage" />}
      </div>
      <footer className="zrv-status-bar" data-region={Region.StatusBar}>
        <Part name="StatusBar" />
      </footer>
    </div>
  );
});

/**
 * Hides the DOM type of the same name in this module.
 */
function Document({ children }: { children: ReactNode }) {
  return (
    <>
      <Slot name="abovePages" />
      <div className="zrv-document-row">
        <Slot name="besidePages" />
        {children}
      </div>
    </>
  );
}

/**
 * The boundary is rendered even while the component is missing. Nothing resets its `hasFailed`, so
 * a part that failed once stays hidden until it is mounted again.
 */
const Part = observer(({ name }: { name: keyof FrameParts }) => {
  const Component = frameStore.parts?.[name];
  return <OptionalUi name={name}>{Component && <Component />}</OptionalUi>;
});

function openContextMenu(event: MouseEvent): void {
  // `main` also contains the toasts and the starting screen, so the target must be checked.
  // Without a pane the second half is undefined, and the browser keeps its own menu.
  const isOnDocument = event.target === documentFocus.input || documentFocus.pane?.contains(event.target as Node);
  if (!isOnDocument || event.defaultPrevented) return;
  event.preventDefault();
  void contextMenuStore.open({ x: event.clientX, y: event.clientY });
}
