import { ModalLayer } from "@zorvy/design-system";
import { type CSSProperties, type ReactNode, useRef, useState } from "react";
import { blockClass } from "../../kit/blockClass.ts";
import { useDrag } from "./useDrag.ts";
import { useSpring } from "./useSpring.ts";
import "./Drawer.css";

interface DrawerProps {
  isOpen: boolean;
  /** The user has pulled it down, touched the page behind it or pressed Escape. */
  onClose(): void;
  /** Its name for a screen reader. */
  label: string;
  className?: string;
  children: ReactNode;
}

/** A sheet that comes up from the lower edge of the window, and that a finger pulls down again. */
export function Drawer({ isOpen, ...sheet }: DrawerProps) {
  const [pulledTo, setPulledTo] = useState(1);
  const openPart = useSpring(isOpen ? pulledTo : 0);
  if (!isOpen && !openPart) return null;
  return <Sheet {...sheet} isOpen={isOpen} openPart={openPart} onPull={setPulledTo} />;
}

interface SheetProps extends DrawerProps {
  openPart: number;
  onPull(openPart: number): void;
}

function Sheet({ isOpen, openPart, onPull, onClose, label, className, children }: SheetProps) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  const content = useRef<HTMLDivElement>(null);
  useDrag(area, content, {
    onPull: (openPart) => isOpen && onPull(openPart),
    onRelease(isClosing) {
      onPull(1);
      if (isOpen && isClosing) onClose();
    },
  });
  return (
    <ModalLayer
      ref={focusBox}
      root={{
        ref: setArea,
        className: blockClass("Drawer", { visible: isOpen, direction: "bottom", view: "default" }, className),
        style: { "--open-part": openPart } as CSSProperties,
      }}
      backdropClass="Drawer-Overlay"
      className="Drawer-Curtain"
      aria-label={label}
      onClose={isOpen ? onClose : undefined}
      closeOnInteractOutside
    >
      <div className="Drawer-Handle" />
      <div ref={content} className="Drawer-Content">
        {children}
      </div>
    </ModalLayer>
  );
}

/** No button: a key that the user meant for the page must press nothing. */
function focusBox(box: HTMLElement | null): void {
  box?.focus({ preventScroll: true });
}
