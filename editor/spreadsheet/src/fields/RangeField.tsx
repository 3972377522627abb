import { TextField } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { RangePath } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { type RangeReceiver, rangePickStore } from "./RangePickStore.ts";
import { formatRanges } from "./rangeTexts.ts";

const { t } = createMessages({
  no_range: {
    ru: "Укажите ячейки, например A1:B5",
    en: "Enter cells, such as A1:B5",
    tr: "Hücreleri belirtin, örneğin A1:B5",
    kk: "Ұяшықтарды көрсетіңіз, мысалы A1:B5",
  },
});

interface Props {
  label: string;
  value: readonly RangePath[];
  /** Gets an empty array for an empty field. */
  onChange(paths: readonly RangePath[]): void;
  isLabelHidden?: boolean;
  isDisabled?: boolean;
  /** An error message for the value. */
  error?: string | undefined;
  width?: number;
  /** Whether the field takes the focus as soon as it is rendered. */
  isWaiting?: boolean;
  onLeave?(): void;
  testId: string;
}

/** A field for ranges, which can be typed or selected on the sheet. */
export const RangeField = observer(({ value, onChange, onLeave, isWaiting, error, ...field }: Props) => {
  const input = useRef<HTMLInputElement>(null);
  const latest = useRef(onChange);
  const [receiver] = useState<RangeReceiver>(() => ({ apply: (paths) => latest.current(paths) }));
  useEffect(() => {
    latest.current = onChange;
  });
  const [takesFocus] = useState(isWaiting);
  useEffect(() => {
    if (takesFocus) input.current!.focus();
    return () => rangePickStore.end(receiver);
  }, [receiver, takesFocus]);

  /** Invalid text, which stays in the field so that the user can correct it. */
  const [refused, setRefused] = useState<string>();
  const isEdited = rangePickStore.receiver === receiver;
  const isWrong = isEdited ? rangePickStore.isRefused : refused !== undefined;
  const takeKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const { form } = event.currentTarget;
    if (event.key === "Enter") {
      // Enter also submits the form, but only after the changed range has been applied and the user has seen its
      // effect.
      if (form && !rangePickStore.isChanged) return;
      rangePickStore.apply();
    } else if (event.key === "Escape") rangePickStore.end(receiver);
    else return;
    event.preventDefault();
    event.stopPropagation();
    const staysInForm = form && event.key === "Enter";
    if (!staysInForm && !rangePickStore.isRefused) documentFocus.focus();
  };
  return (
    <TextField
      {...field}
      ref={input}
      // The field isn't focused automatically, because the next click on a cell would change its value.
      data-entered-last
      value={isEdited ? rangePickStore.text : (refused ?? formatRanges(value))}
      error={isWrong ? t("no_range") : error}
      onChange={(text) => rangePickStore.type(text)}
      onFocus={() => {
        rangePickStore.begin(receiver, formatRanges(value));
        if (refused !== undefined) rangePickStore.type(refused);
        setRefused(undefined);
      }}
      onBlur={() => {
        if (rangePickStore.receiver === receiver) {
          rangePickStore.apply();
          if (rangePickStore.isRefused) setRefused(rangePickStore.text);
        }
        rangePickStore.end(receiver);
        onLeave?.();
      }}
      onKeyDown={takeKey}
    />
  );
});
