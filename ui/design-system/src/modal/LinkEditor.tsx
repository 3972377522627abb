/*
 * Renders the dialog form for a link and hands the outcome to `onApply`. The fields edit local
 * copies of `value`, so the caller sees nothing until the user applies. Applying checks only the
 * kind of target that is currently chosen: a usable one is passed on, and a missing or invalid one
 * shows an error at its field and leaves the dialog open. Closing after success is up to
 * `onApply`.
 */
import { createMessages } from "@zorvy/i18n";
import { useState } from "react";
import { RadioGroup } from "../fields/RadioGroup.tsx";
import { Select } from "../fields/Select.tsx";
import { TextField } from "../fields/TextField.tsx";
import type { MenuItem } from "../menus/MenuItem.ts";
import { FormDialog } from "./FormDialog.tsx";

const { t } = createMessages({
  title: { ru: "Ссылка", en: "Link", tr: "Bağlantı", kk: "Сілтеме" },
  text: { ru: "Текст", en: "Text", tr: "Metin", kk: "Мәтін" },
  leads_to: { ru: "Куда ведёт", en: "Link to", tr: "Hedef", kk: "Қайда апарады" },
  address: { ru: "Адрес", en: "Address", tr: "Adres", kk: "Мекенжай" },
  address_hint: {
    ru: "Сайт или электронная почта",
    en: "Website or email",
    tr: "Web sitesi veya e-posta",
    kk: "Сайт немесе электрондық пошта",
  },
  wrong_address: {
    ru: "Введите адрес сайта или электронной почты, например example.com",
    en: "Enter the address of a website or an email address, such as example.com",
    tr: "Bir web sitesi veya e-posta adresi girin, örneğin example.com",
    kk: "Сайттың немесе электрондық поштаның мекенжайын енгізіңіз, мысалы example.com",
  },
  choose: { ru: "Выберите из списка", en: "Choose from the list", tr: "Listeden seçin", kk: "Тізімнен таңдаңыз" },
});

/** A link to a URL, or to a place in the same file, such as a heading. */
export interface LinkValue {
  /** `undefined` if the text of the link can't be changed. */
  text?: string;
  address?: string;
  placeKey?: string;
}

export interface LinkEditorProps {
  value: LinkValue;
  /** The label for choosing one of `places`, such as "Heading". */
  placeLabel: string;
  /**
   * If empty, the segment for places is disabled.
   */
  places: readonly MenuItem[];
  /** Completes a typed URL, or returns `undefined` if it is invalid. Not called for an unchanged URL. */
  readAddress(typed: string): string | undefined;
  /** Called with either `address` or `placeKey`. */
  onApply(value: LinkValue): void;
}

/** The content of the dialog for creating and editing links. */
export function LinkEditor({ value, placeLabel, places, readAddress, onApply }: LinkEditorProps) {
  // `value` only sets the initial state. A later change of the prop doesn't reach the fields while
  // the editor stays mounted.
  const [text, setText] = useState(value.text);
  const [typed, setTyped] = useState(value.address ?? "");
  const [placeKey, setPlaceKey] = useState(value.placeKey);
  // A place wins if `value` has both targets, and a new link with neither starts at the address.
  // The typed address and the chosen place are kept separately, so switching the kind loses
  // neither.
  const [kind, setKind] = useState<string>(placeKey === undefined ? "address" : "place");
  const [isRefused, setRefused] = useState(false);

  const apply = () => {
    // An untouched address skips the check: if the link has "/old" and `readAddress` would refuse
    // that, the user can still change just the text. An empty field does go through `readAddress`.
    const address = typed && typed === value.address ? typed : readAddress(typed);
    // Only the target of the current kind is passed on, so a leftover from the other kind never
    // reaches the caller. An empty string is refused like `undefined`.
    if (kind === "address" ? address : placeKey) onApply(kind === "address" ? { text, address } : { text, placeKey });
    else setRefused(true);
  };
  // Wraps a setter so that a new kind, address or place also removes the error. The link text uses
  // its plain setter, because it isn't checked.
  const change =
    <Value,>(set: (value: Value) => void) =>
    (changed: Value) => {
      set(changed);
      setRefused(false);
    };

  return (
    <FormDialog title={t("title")} testId="link-editor" onApply={apply}>
      <RadioGroup
        label={t("leads_to")}
        isLabelHidden
        view="segments"
        items={[
          { itemKey: "address", label: t("address") },
          { itemKey: "place", label: placeLabel, isDisabled: !places.length, testId: "link-to-place" },
        ]}
        selectedKey={kind}
        onChange={change(setKind)}
      />
      {kind === "address" ? (
        <TextField
          label={t("address")}
          placeholder={t("address_hint")}
          testId="link-address"
          autoFocus
          value={typed}
          error={isRefused ? t("wrong_address") : undefined}
          onChange={change(setTyped)}
          onFocus={({ target }) => target.select()}
        />
      ) : (
        <Select
          label={placeLabel}
          placeholder={t("choose")}
          testId="link-place"
          popupWidth="fit"
          items={places}
          selectedKey={placeKey}
          error={isRefused ? t("choose") : undefined}
          onChange={change(setPlaceKey)}
        />
      )}
      {text !== undefined && <TextField label={t("text")} testId="link-text" value={text} onChange={setText} />}
    </FormDialog>
  );
}
