import type { ReactNode } from "react";
import { IconButton } from "../buttons/IconButton.tsx";
import { t } from "../messages.ts";
import "./panels.css";

export interface SidebarPanelProps {
  title: string;
  onClose(): void;
  /** Buttons beside the cross. */
  headerSlot?: ReactNode;
  /** Stays in sight below the body. */
  footer?: ReactNode;
  /** Leaves padding and scrolling to the content, as a long list needs. */
  isBare?: boolean;
  testId?: string;
  children: ReactNode;
}

/**
 * What fills the sidebar or the pane on the left: a title, and a body that scrolls and sets its children 12 px apart.
 */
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
