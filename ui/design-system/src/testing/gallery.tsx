/** A page with all components, and a text area that simulates the document. */
import { getLocale } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { useRef } from "react";
import { createRoot } from "react-dom/client";
import {
  Alert,
  Button,
  ContextMenu,
  DropdownMenu,
  layerStack,
  NavigationList,
  Overlays,
  Popover,
  Toaster,
  toastStore,
} from "../index.ts";
import { FloatingBox } from "../layers/FloatingBox.tsx";
import { fileMenu, GalleryHeader, GalleryToolbar, openDialog } from "./GalleryBars.tsx";
import { GallerySidebar } from "./GalleryForms.tsx";
import { gallery } from "./GalleryState.ts";
import { t } from "./galleryMessages.ts";

/**
 * Each popup exists only while its value in `gallery.values` is set. The handlers ignore what
 * `onOpenChange` reports and clear that value, or take the name out of `popovers`, so the next
 * render removes or closes the popup. It has to be an observer, because `set` replaces the whole
 * `values` object and nothing else makes it render again.
 */
const Popups = observer(() => {
  const { caret, menuPoint, popovers, tip } = gallery.values;
  // A tip is only a point, so an element placed at its `left` and `top` serves as the anchor of
  // the floating box.
  const pin = useRef<HTMLDivElement>(null);
  // The corner popovers ask for a placement that points out of the window, so positioning has to
  // bring them back into view. In a window of 800 by 600, "first" is anchored at (0, 0) and
  // "second" at (800, 600). The size is read while rendering, so resizing alone doesn't move the
  // anchors.
  return (
    <>
      {menuPoint && (
        <ContextMenu
          isOpen
          anchor={menuPoint}
          label={t("file")}
          items={fileMenu}
          onOpenChange={() => gallery.set({ menuPoint: undefined })}
        />
      )}
      {caret && (
        <Popover
          isOpen
          testId="at-caret"
          label={t("heading")}
          anchor={caret}
          takesFocus={false}
          onOpenChange={() => gallery.set({ caret: undefined })}
        >
          <DropdownMenu trigger={<Button testId="caret-menu">{t("file")}</Button>} items={fileMenu} />
        </Popover>
      )}
      {tip && (
        <>
          <div id="pin" ref={pin} style={{ left: tip.x, top: tip.y }} />
          <FloatingBox
            className="tip"
            anchor={pin}
            placement={tip.placement}
            onClose={() => gallery.set({ tip: undefined })}
          >
            {(tail) => <i ref={tail} />}
          </FloatingBox>
        </>
      )}
      {/* Shows popovers at two opposite corners of the window. */}
      {["first", "second"].map((name, index) => (
        <Popover
          key={name}
          testId={name}
          label={t("heading")}
          anchor={{ x: index * innerWidth, y: index * innerHeight }}
          placement={index ? "bottom-start" : "top-end"}
          isOpen={popovers.includes(name)}
          onOpenChange={() => gallery.set({ popovers: popovers.filter((other) => other !== name) })}
          closeOnInteractOutside={false}
        >
          <Button>{t("apply")}</Button>
        </Popover>
      ))}
    </>
  );
});

/**
 * Shared by the banner and the toast. `gallery.command` only builds the handler here; the entry is
 * added to `commands` on the click.
 */
const notice = { title: t("protected"), actions: [{ text: t("save_as"), onClick: gallery.command("saveAs") }] };
/**
 * Without an `id`, each call adds another toast. Being "danger" with the default close button, it
 * gets the timeout `Infinity` and stays until it is closed.
 */
const showToast = () => toastStore.create({ ...notice, feedback: "danger", children: t("advice") });

document.documentElement.lang = getLocale();
// Looks up the text area on each call, because it doesn't exist until the page is rendered. A
// toast that is closed while it has the focus calls this.
layerStack.focusDocument = () => document.getElementById("document")!.focus();
Object.assign(window, { gallery, layerStack, toastStore, openDialog, showToast });

createRoot(document.getElementById("root")!).render(
  <>
    <GalleryHeader />
    <GalleryToolbar />
    <Alert {...notice} isBanner tone="warning" subtitle={t("advice")} onClose={gallery.command("close")} />
    <main>
      <div className="places">
        <NavigationList
          label={t("file")}
          items={[
            {
              itemKey: "dialog",
              testId: "open-dialog",
              icon: "paragraphMark",
              label: t("paragraph"),
              onAction: openDialog,
            },
            {
              itemKey: "places",
              label: t("view"),
              items: [{ itemKey: "home", icon: "home", label: t("export"), isSelected: true }],
            },
          ]}
        />
      </div>
      <textarea
        id="document"
        aria-label={t("paragraph")}
        onContextMenu={(event) => {
          // Otherwise the browser would open its own context menu as well.
          event.preventDefault();
          gallery.set({ menuPoint: { x: event.clientX, y: event.clientY } });
        }}
      />
      <GallerySidebar />
      <Toaster />
    </main>
    <Popups />
    <Overlays />
  </>,
);
