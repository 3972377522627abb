/*
 * Lets the user enter cell ranges as text while a shared store holds the unfinished input. Focus
 * hands the field's receiver to `rangePickStore`, typing goes into that store, and Enter or
 * leaving the field asks it to apply the text, which reaches the parent through `onChange`. Fields
 * are told apart by the identity of their receiver, so each one shows the store's text and error
 * only while its own receiver is current.
 */
import { TextField } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { RangePath } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { type RangeReceiver, rangePickStore } from "./RangePickStore.ts";
import { rangesText } from "./rangeTexts.ts";

const { t } = createMessages({
  no_range: {
    ru: "Укажите ячейки, например A1:B5",
    en: "Name cells, such as A1:B5",
    tr: "Hücreleri belirtin, örneğin A1:B5",
    kk: "Ұяшықтарды көрсетіңіз, мысалы A1:B5",
  },
});

interface Props {
  label: string;
  value: readonly RangePath[];
  /** Gets none for an empty text. */
  onChange(paths: readonly RangePath[]): void;
  isLabelHidden?: boolean;
  width?: number;
  /** Takes the focus as soon as it is there. */
  isWaiting?: boolean;
  /**
   * Called on every blur, after the pick has ended, also when the text was refused.
   */
  onLeave?(): void;
  testId: string;
}

/** A field for ranges of cells, typed or pointed at on the sheet. */
export const RangeField = observer(({ value, onChange, onLeave, isWaiting, ...field }: Props) => {
  const input = useRef<HTMLInputElement>(null);
  const latest = useRef(onChange);
  // The lazy initial state creates the receiver once per mounted field. Its identity must stay the
  // same across renders, because the store's current receiver is compared with `===`. It therefore
  // goes through `latest` instead of capturing the first `onChange`.
  const [receiver] = useState<RangeReceiver>(() => ({ apply: (paths) => latest.current(paths) }));
  // Without a dependency list this runs after every render, so an inline `onChange` from the
  // parent stays current without a new receiver.
  useEffect(() => {
    latest.current = onChange;
  });
  // The cleanup ends the pick when the field unmounts, so that the store isn't left with the
  // receiver of a field that is gone. It also runs when `isWaiting` changes.
  useEffect(() => {
    if (isWaiting) input.current!.focus();
    return () => rangePickStore.end(receiver);
  }, [receiver, isWaiting]);

  const isEdited = rangePickStore.receiver === receiver;
  const takeKey = (event: KeyboardEvent) => {
    if (event.key === "Enter") rangePickStore.apply();
    else if (event.key === "Escape") rangePickStore.end(receiver);
    else return;
    // Only Enter and Escape get here. Other keys returned above and still bubble to the handlers
    // around the field.
    event.stopPropagation();
    // After a refusal the focus stays in the field, so the user sees the error and can correct the
    // text. Otherwise moving the focus away triggers the blur handler below.
    if (!rangePickStore.isRefused) documentFocus.focus();
  };
  // While this field is edited, the text comes from the store exactly as typed, so a half-written
  // "A1:" isn't replaced by the formatted `value`. The props left in `field` are passed on
  // unchanged.
  return (
    <TextField
      {...field}
      ref={input}
      value={isEdited ? rangePickStore.text : rangesText(value)}
      error={isEdited && rangePickStore.isRefused ? t("no_range") : undefined}
      onChange={(text) => rangePickStore.type(text)}
      onFocus={() => rangePickStore.begin(receiver, rangesText(value))}
      onBlur={() => {
        // Applying has to come before `end`, while the receiver is still registered. The check
        // keeps a field whose pick is already over, such as after Escape, from applying whatever
        // the store holds by then.
        if (rangePickStore.receiver === receiver) rangePickStore.apply();
        rangePickStore.end(receiver);
        onLeave?.();
      }}
      onKeyDown={takeKey}
    />
  );
});
