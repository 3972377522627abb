import { classNames } from "@zorvy/design-system";
import { type ReactNode, useContext } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import type { ImageSources } from "../../content/pictures.ts";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { Modal } from "../../kit/Modal.tsx";
import type { Promo, PromoFormat } from "../../records/Promo.ts";
import { CloseButton } from "../CloseButton.tsx";
import "../background.css";
import "./FullscreenPage.css";

export interface FullscreenPageProps {
  promo: Promo;
  format: PromoFormat;
  /** The accessible name. */
  title: string;
  visible: boolean;
  background: ImageSources | undefined;
  /** Called for Escape. */
  onClose?: () => void;
  onCloseButtonClick: () => void;
  /** The test id of the close button. */
  closeTestId: string;
  /** Shown next to the close button. Doesn't scroll with the contents. */
  header?: ReactNode;
  children: ReactNode;
}

/** The frame of a promotion that covers the window. */
export function FullscreenPage({ promo, format, title, background, header, children, ...page }: FullscreenPageProps) {
  const { theme } = useContext(ThemeContext);
  return (
    <Modal
      className={classNames("promo-fullscreen", cnTheme(theme))}
      visible={page.visible}
      zIndexGroupLevel={1}
      label={title || promo.name}
      onClose={page.onClose}
      data-test-id={`promo${format}`}
      data-promo-name={promo.name}
    >
      {background && <Image className="promo-background" {...background} />}
      <div className="promo-fullscreen-header">
        {header}
        <CloseButton testId={page.closeTestId} onClick={page.onCloseButtonClick} />
      </div>
      <div className="promo-fullscreen-body">{children}</div>
    </Modal>
  );
}
