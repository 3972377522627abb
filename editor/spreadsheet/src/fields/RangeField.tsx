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
    en: "Enter cells, such as A1:B5",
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
  isDisabled?: boolean;
  /** What is wrong with the value. */
  error?: string | undefined;
  width?: number;
  /** Takes the focus as soon as it is there. */
  isWaiting?: boolean;
  onLeave?(): void;
  testId: string;
}

/** A field for ranges of cells, typed or pointed at on the sheet. */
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

  /** What was typed and names no cells. It stays to be mended. */
  const [refused, setRefused] = useState<string>();
  const isEdited = rangePickStore.receiver === receiver;
  const isWrong = isEdited ? rangePickStore.isRefused : refused !== undefined;
  const takeKey = (event: KeyboardEvent<HTMLInputElement>) => {
    const { form } = event.currentTarget;
    if (event.key === "Enter") {
      // A form is saved by Enter, but not before the user has seen what the cells change in it.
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
      // Nobody gets here unasked: the next click on a cell would change the value.
      data-entered-last
      value={isEdited ? rangePickStore.text : (refused ?? rangesText(value))}
      error={isWrong ? t("no_range") : error}
      onChange={(text) => rangePickStore.type(text)}
      onFocus={() => {
        rangePickStore.begin(receiver, rangesText(value));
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
