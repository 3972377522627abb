/*
 * Shows a promotion in a message box that is attached to an element of the page. useAnchor finds
 * that element during rendering and watches it while the tooltip is active; a click on it or its
 * disappearance closes the tooltip in different ways. Clicks within the tooltip bubble up to one
 * handler, which performs the main action unless a button was hit. All ways out end in callbacks,
 * as visibility depends on isActive alone.
 */
import { type CSSProperties, useContext, useEffect, useEffectEvent, useRef } from "react";
import { ThemeContext } from "../../content/contexts.ts";
import type { FormatProps } from "../../content/FormatProps.ts";
import { findAnchor } from "../../content/findAnchor.ts";
import { useAnimation, useBackground, useIllustration } from "../../content/pictures.ts";
import { usePromoTranslations } from "../../content/texts.ts";
import { useActionButton } from "../../content/useActionButton.ts";
import { useCommonPromoActions } from "../../content/useCommonPromoActions.ts";
import { Button } from "../../kit/button/Button.tsx";
import { cnTheme } from "../../kit/cnTheme.ts";
import { Image } from "../../kit/Image.tsx";
import { MessageBoxPopup } from "../../kit/MessageBox.tsx";
import type { Direction } from "../../kit/Popup.tsx";
import { Text } from "../../kit/Text.tsx";
import "../background.css";
import { CloseButton } from "../CloseButton.tsx";
import { Disclaimer } from "../disclaimer/Disclaimer.tsx";
import { GraphicsWrapper } from "../graphics/GraphicsWrapper.tsx";
import "./TooltipPromo.css";

/**
 * Matches "top" or "bottom-start", but not "center" or an empty string. The direction of the
 * record is checked with it before the cast; without a match, none is passed on.
 */
const DIRECTION = /^(top|bottom|left|right)(-start|-end)?$/;

/** A tooltip that points at an element of the page. Clicking it anywhere has the same effect as its main button. */
export function TooltipPromo({ promo, isActive = true, onDeactivate, onAction }: FormatProps) {
  const { theme } = useContext(ThemeContext);
  const { titleText, descriptionText, actionButtonText, cancelButtonText } = usePromoTranslations();
  // The left button is the main one here, while PopupPromo uses the right one.
  const mainButton = promo.leftButton?.isInUse ? promo.leftButton : undefined;
  const secondButton = promo.rightButton?.isInUse ? promo.rightButton : undefined;
  // Serves both the main button and clicks on the rest of the tooltip. Without a left button in
  // use, the promotion itself is the action.
  const clickMain = useActionButton({ action: mainButton ?? promo, onDeactivate, onAction });
  const clickSecond = useActionButton({ action: secondButton, onDeactivate, onAction });
  const { onClose, onCloseButtonClick } = useCommonPromoActions(onDeactivate);
  const image = useIllustration(promo, promo.illustration);
  const animation = useAnimation(promo.animationNames);
  const background = useBackground(promo.backgroundNames, promo.background);
  // A click on the anchor counts as an outside click and is reported as such. If the anchor
  // disappears, onDeactivate is called directly, so no click or key is reported.
  const anchor = useAnchor(promo, isActive, onClose, onDeactivate);

  return (
    <MessageBoxPopup
      visible={isActive}
      anchor={anchor}
      direction={DIRECTION.test(promo.direction ?? "") ? (promo.direction as Direction) : undefined}
      onClose={onClose}
      hasClose={false}
      hasTail
      tailType="rounded"
      layout="functional"
      size="m"
      view="default"
      opaque
      background={background.image && <Image {...background.image} className="promo-background" />}
      className={cnTheme(theme)}
      style={{ "--custom-bg-color": background.color } as CSSProperties}
      data-promo-name={promo.name}
      data-test-id="promotooltip"
      onClick={({ target, currentTarget }) => {
        // React also reports clicks on the details of the disclaimer, which are rendered in a portal.
        const isOwn = currentTarget.contains(target as Element);
        // Buttons have their own handlers. Without this check, a click on the main button would
        // bubble up and perform the action twice, and the cross would perform it too.
        if (isOwn && !(target as Element).closest("button")) clickMain();
      }}
    >
      <div className="promo-tooltip">
        <GraphicsWrapper className="promo-tooltip-picture" animation={animation} />
        <GraphicsWrapper className="promo-tooltip-picture" image={image} />
        <div className="promo-tooltip-texts">
          {promo.isDisclaimerVisible && (
            <Disclaimer
              promoFormat="tooltip"
              erid={promo.erid}
              popupDirection={["top-start", "top-end", "right-start"]}
            />
          )}
          {titleText && (
            <Text as="h2" typography="body-short-xl" weight="medium">
              {titleText}
            </Text>
          )}
          {descriptionText && (
            <Text as="p" typography="body-short-l">
              {descriptionText}
            </Text>
          )}
          {(actionButtonText || cancelButtonText) && (
            <div className="promo-tooltip-buttons">
              <Button
                view={(mainButton ? mainButton.view : promo.actionButtonView) ?? "brand"}
                data-test-id="promotooltip-ActionButton"
                onClick={clickMain}
              >
                {actionButtonText}
              </Button>
              {cancelButtonText && (
                <Button
                  view={secondButton?.view ?? "clear"}
                  data-test-id="promotooltip-CancelButton"
                  onClick={clickSecond}
                >
                  {cancelButtonText}
                </Button>
              )}
            </div>
          )}
        </div>
      </div>
      <CloseButton testId="promotooltip-CloseButton" size="s" iconSize="sm" onClick={onCloseButtonClick} />
    </MessageBoxPopup>
  );
}

/** Finds the element that the tooltip points at. The tooltip closes when the element is clicked or disappears. */
function useAnchor(promo: FormatProps["promo"], isActive: boolean, onClick: () => void, onGone: () => void) {
  const anchor = useRef<Element | null>(null);
  // Runs during rendering, so that the popup and the effect below find the ref filled. An element
  // that is still in the document is kept; a removed one is searched for again at the next render.
  // If nothing is found, the ref is null and the effect does nothing.
  if (!anchor.current?.isConnected) anchor.current = findAnchor(promo) ?? null;
  // Effect events call the callbacks of the latest render, so the effect needn't depend on them
  // and subscribe again whenever they change.
  const handleClick = useEffectEvent(onClick);
  const handleGone = useEffectEvent(onGone);
  useEffect(() => {
    const element = anchor.current;
    if (!isActive || !element) return;
    const listener = () => handleClick();
    // The observer also reports once right after observe, so an anchor that is hidden from the
    // start closes the tooltip as well. Scrolling the anchor out of view doesn't, since
    // checkVisibility tells whether an element is rendered, not whether it is within the viewport.
    // For a removed element it returns false.
    const watcher = new IntersectionObserver(() => element.checkVisibility() || handleGone());
    element.addEventListener("click", listener);
    watcher.observe(element);
    // Runs when the tooltip becomes inactive or is unmounted, after which clicks on the anchor
    // must have no effect here.
    return () => {
      element.removeEventListener("click", listener);
      watcher.disconnect();
    };
  }, [isActive]);
  return anchor;
}
