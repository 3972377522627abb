/*
 * Shows the settings of the selected picture and runs a command for each change. The wrap mode
 * decides which parts appear: the side only for square wrapping, the distances only where the mode
 * has them, and the position only for floating pictures. Values are read from the picture and
 * `pictureSettingsStore` on each render, so the panel follows changes made elsewhere, such as
 * dragging.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { FieldRow, RadioGroup, Select, Typography } from "@zorvy/design-system";
import { appStore, featureFlags } from "@zorvy/editor-shared";
import { findPictureFrame } from "@zorvy/mapper";
import { observer } from "@zorvy/signals/react";
import type { AnchorDrawingNode, TreePictureNode } from "@zorvy/zizove";
import { useEffect, useRef } from "react";
import { LengthField } from "../../paragraphs/LengthField.tsx";
import { layOutPage } from "../../selection/screen/findOnPages.ts";
import { documentView } from "../../view/DocumentView.ts";
import { t } from "../messages.ts";
import { pageOfPicture, pictureStore } from "../PictureStore.ts";
import { movePictureOnDrop, setPictureOffsets } from "../placement/movePicture.ts";
import { type Binding, bindingOf, isPageBindingAvailable } from "../placement/offsets.ts";
import {
  type IndentSide,
  setPictureIndent,
  setSquareWrapSide,
  squareWrapSideOf,
  squareWrapSides,
  wrapModes,
} from "../wrapping.ts";
import { pictureSettingsStore } from "./PictureSettingsStore.ts";
import "./PicturePanel.css";

interface PictureProps {
  picture: TreePictureNode;
}

/** Displays and changes the text wrapping of the selected picture. Changes apply immediately. */
export const PicturePanel = observer(() => {
  const { selectedPicture: picture, selectedNode } = pictureStore;
  const { pictureSettings, hasIndents } = pictureSettingsStore;
  // A selected node that isn't an editable picture gets a different message from an empty
  // selection.
  if (!picture) return <Typography color="secondary">{t(selectedNode ? "only_kept" : "nothing_selected")}</Typography>;
  const side = squareWrapSideOf(picture);
  return (
    // The key resets the fields when another picture is selected.
    <fieldset key={picture._id} className="zrv-picture-settings" disabled={appStore.isReadonly}>
      <RadioGroup
        label={t("wrapping")}
        items={wrapModes.map((mode) => ({ itemKey: mode, label: t(mode), testId: `picture-${mode}` }))}
        selectedKey={pictureSettings!.transfer}
        onChange={(mode) => pictureSettingsStore.setTransferMode(mode)}
      />
      {side && (
        <Select
          label={t("side")}
          testId="picture-wrap-side"
          items={squareWrapSides.map((itemKey) => ({ itemKey, label: t(`side_${itemKey}`) }))}
          selectedKey={side}
          onChange={(chosen) => setSquareWrapSide(picture, chosen)}
        />
      )}
      {hasIndents && <Indents picture={picture} />}
      {picture.isAnchor && <Position picture={picture} />}
    </fieldset>
  );
});

const Indents = observer(({ picture }: PictureProps) => {
  const { pictureSettings, wantsIndents } = pictureSettingsStore;
  const { indents = {} } = pictureSettings ?? {};
  const section = useRef<HTMLFieldSetElement>(null);
  // Runs after every render, because the request can come before this section is mounted or while
  // it is already displayed. The flag makes all other runs do nothing.
  useEffect(() => {
    if (!wantsIndents) return;
    section.current!.scrollIntoView({ block: "start", behavior: "smooth" });
    // The first input belongs to the top distance. Without `preventScroll`, focusing it could jump
    // there and interrupt the smooth scrolling.
    section.current!.querySelector("input")!.focus({ preventScroll: true });
    // Without this reset, each later render would take the focus back to the first field.
    pictureSettingsStore.wantsIndents = false;
  });
  // The fields can outlive the picture, so a change is dropped once the picture is destroyed.
  const row = (...sides: IndentSide[]) => (
    <FieldRow>
      {sides.map((side) => (
        <LengthField
          key={side}
          unit="cm"
          label={t(side)}
          testId={`picture-indentation-${side}-input`}
          value={indents[side]}
          onChange={(distance) => picture.destroyed || setPictureIndent(picture, side, distance)}
        />
      ))}
    </FieldRow>
  );
  // Wrapping at the top and bottom has no "left" key, so it gets one row, and square wrapping gets
  // two. The test is for the key, so a side without a stored distance still has a field.
  return (
    <fieldset ref={section} className="zrv-picture-settings">
      <legend>{t("distances")}</legend>
      {row("top", "bottom")}
      {"left" in indents && row("left", "right")}
    </fieldset>
  );
});

const Position = observer(({ picture }: PictureProps) => {
  // The cast holds because `PicturePanel` renders this only if `picture.isAnchor`. An aligned
  // picture has no `posOffset` on that axis, so its field gets `undefined`.
  const { positionH, positionV } = picture.drawing as AnchorDrawingNode;
  const offsets = { posOffsetH: positionH?.posOffset, posOffsetV: positionV?.posOffset };
  // Changes the binding by dropping the picture exactly where it is displayed, so the offsets are
  // derived from its current frame.
  const bind = (binding: Binding) => {
    const page = pageOfPicture(picture);
    const ghostLocation = page && findPictureFrame(picture, page);
    // Taken before the move, so the callback refers to the page that displayed the picture.
    // Without a page this is -1, but then there is no frame either, and nothing runs.
    const index = documentView.builder!.pages.indexOf(page!);
    if (ghostLocation) movePictureOnDrop({ picture, ghostLocation, binding }, () => layOutPage(index));
  };
  // Passes only the edited axis. The offsets need a page as reference, so nothing happens if the
  // picture isn't on one.
  const move = (key: keyof typeof offsets, offset: number) => {
    const page = pageOfPicture(picture);
    if (page) setPictureOffsets(picture, { [key]: offset }, page);
  };
  const hasOffsets = featureFlags.isOn(FeatureFlagKey.PICTURE_TEXT_WRAP_OFFSETS);
  // The two features are switched separately, and the section would be an empty box with a legend
  // if both were off.
  if (!hasOffsets && !isPageBindingAvailable()) return null;
  return (
    <fieldset className="zrv-picture-settings">
      <legend>{t("position")}</legend>
      {isPageBindingAvailable() && (
        <RadioGroup<Binding>
          label={t("position")}
          isLabelHidden
          items={[
            { itemKey: "paragraph", label: t("binding_text") },
            { itemKey: "page", label: t("binding_page"), testId: "picture-on-page" },
          ]}
          selectedKey={bindingOf(picture)}
          onChange={bind}
        />
      )}
      {hasOffsets && (
        <FieldRow>
          {(["posOffsetH", "posOffsetV"] as const).map((key) => (
            <LengthField
              key={key}
              unit="cm"
              isSigned
              label={t(key)}
              testId={`picture-${key}`}
              value={offsets[key]}
              onChange={(offset) => move(key, offset)}
            />
          ))}
        </FieldRow>
      )}
    </fieldset>
  );
});
