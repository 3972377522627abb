import type { ReactNode } from "react";
import { IconButton } from "../buttons/IconButton.tsx";
import { t } from "../messages.ts";
import "./panels.css";

export interface SidebarPanelProps {
  title: string;
  onClose(): void;
  /** Buttons next to the close button. */
  headerSlot?: ReactNode;
  /** Content below the body that doesn't scroll. */
  footer?: ReactNode;
  /** Whether the body has no padding and doesn't scroll, because its content does. */
  isBare?: boolean;
  testId?: string;
  children: ReactNode;
}

/** The content of a sidebar: a title, and a scrolling body whose children are 12 px apart. */
export function SidebarPanel({
  title,
  onClose,
  headerSlot,
  footer,
  isBare = false,
  testId,
  children,
}: SidebarPanelProps) {
  return (
    <section className="tessel-panel" aria-label={title} data-testid={testId}>
      <div className="tessel-panel-header" data-entered-last>
        <h2 className="tessel-line">{title}</h2>
        {headerSlot}
        <IconButton icon="close" label={t("close")} onClick={() => onClose()} />
      </div>
      <div className="tessel-panel-body" data-bare={isBare}>
        {children}
      </div>
      {footer && <div className="tessel-panel-footer">{footer}</div>}
    </section>
  );
}
