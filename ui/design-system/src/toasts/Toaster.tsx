/*
 * Shows the visible toasts of the store as alerts and reports back the height they cover and when
 * their time has passed. Each view runs its timer only while nobody hovers or focuses the toast
 * and it isn't waiting for the user; `expire` then closes or folds it.
 */
import { createMessages } from "@zorvy/i18n";
import { action } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { startTimer } from "@zorvy/utils";
import { useEffect, useState } from "react";
import { layerStack } from "../layers/LayerStack.ts";
import { Alert } from "../notices/Alert.tsx";
import { type Toast, toastStore } from "./ToastStore.ts";
import "./Toaster.css";

const { t } = createMessages({
  notices: { ru: "Уведомления", en: "Notifications", tr: "Bildirimler", kk: "Хабарландырулар" },
});

/** Renders the toasts of `toastStore` at the bottom of the closest positioned ancestor. */
export const Toaster = observer(() => (
  <section ref={followHeight} className="tessel-toaster" aria-label={t("notices")} aria-live="polite">
    {toastStore.shown.map((toast) => (
      <ToastView key={toast.id} toast={toast} />
    ))}
  </section>
));

function followHeight(toaster: HTMLElement): () => void {
  const measure = action((height: number) => {
    toastStore.height = height;
  });
  const sizes = new ResizeObserver(() => measure(toaster.offsetHeight));
  sizes.observe(toaster);
  return () => {
    sizes.disconnect();
    measure(0);
  };
}

function ToastView({ toast }: { toast: Toast }) {
  const [isHovered, setHovered] = useState(false);
  const [isFocused, setFocused] = useState(false);
  // The `news` number during which the user was last active. A persistent toast shown again under
  // a new number, say 5 after 4, waits anew; a mere change of text keeps the number.
  const [seen, setSeen] = useState<number>();
  const { news, isPersistent } = toast;
  const isAwaitingUser = isPersistent && seen !== news;
  const isRead = isHovered || isFocused;

  useEffect(() => {
    if (!isAwaitingUser) return;
    const ended = new AbortController();
    for (const type of ["keydown", "pointerdown", "wheel"])
      window.addEventListener(type, () => setSeen(news), { capture: true, passive: true, signal: ended.signal });
    return () => ended.abort();
  }, [news, isAwaitingUser]);

  // Hover or focus cancels the timer, and leaving starts it again with the full timeout, as does a
  // replaced toast object.
  useEffect(() => {
    if (!isRead && !isAwaitingUser && toast.timeout < Infinity)
      return startTimer(() => toastStore.expire(toast), toast.timeout);
  }, [toast, isRead, isAwaitingUser]);

  const close = () => {
    toastStore.close(toast.id);
    // The focused button disappears with the toast, so the focus needs a new place.
    if (isFocused) layerStack.focusDocument();
  };

  return (
    <Alert
      className="tessel-toast"
      testId="toast"
      aria-live={toast.isKnown ? "off" : undefined}
      tone={toast.feedback}
      title={toast.title}
      subtitle={toast.children}
      actions={toast.actions?.map((action) => ({
        ...action,
        onClick() {
          // Closing comes first, so that an action can still move the focus elsewhere, such as
          // into a dialog.
          close();
          action.onClick();
        },
      }))}
      onClose={toast.hasClose ? close : undefined}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
    />
  );
}
