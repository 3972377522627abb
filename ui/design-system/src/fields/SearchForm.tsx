/*
 * Renders the find and replace bar without any state of its own: the owner passes in the text, the
 * match count and the current index, and gets changes back through callbacks. Keys and buttons
 * lead to the same callbacks, with Enter stepping forward and Shift+Enter back while the focus is
 * in the search field. The replacement row exists only while `replacing` is given, and the status
 * text beside the search field is derived from the props on each render.
 */
import { createMessages } from "@zorvy/i18n";
import type { KeyboardEvent, ReactNode, Ref } from "react";
import { Button } from "../buttons/Button.tsx";
import { IconButton } from "../buttons/IconButton.tsx";
import { Icon } from "../icons/Icon.tsx";
import { t as common } from "../messages.ts";
import { TextField } from "./TextField.tsx";
import "./SearchForm.css";

const { t } = createMessages({
  find: { ru: "Найти", en: "Find", tr: "Bul", kk: "Табу" },
  match_case: { ru: "Учитывать регистр", en: "Match case", tr: "Büyük/küçük harf eşleştir", kk: "Регистрді ескеру" },
  previous: { ru: "Предыдущее совпадение", en: "Previous match", tr: "Önceki eşleşme", kk: "Алдыңғы сәйкестік" },
  next: { ru: "Следующее совпадение", en: "Next match", tr: "Sonraki eşleşme", kk: "Келесі сәйкестік" },
  position: {
    ru: "{number} из {count}",
    en: "{number} of {count}",
    tr: "{number} / {count}",
    kk: "{number} / {count}",
  },
  count: { ru: "Найдено: {count}", en: "{count} found", tr: "{count} bulundu", kk: "Табылды: {count}" },
  nothing: { ru: "Не найдено", en: "No matches", tr: "Bulunamadı", kk: "Табылмады" },
  show_replace: { ru: "Замена", en: "Show replace", tr: "Değiştirme", kk: "Ауыстыру" },
  replace_with: { ru: "Заменить на", en: "Replace with", tr: "Yeni değer", kk: "Мынаған ауыстыру" },
  replace: { ru: "Заменить", en: "Replace", tr: "Değiştir", kk: "Ауыстыру" },
  replace_all: { ru: "Заменить все", en: "Replace all", tr: "Tümünü değiştir", kk: "Барлығын ауыстыру" },
});

export interface SearchFormProps {
  /** The `ref` of the field with the search text. */
  ref?: Ref<HTMLInputElement>;
  text: string;
  isCaseSensitive: boolean;
  /**
   * Matches found so far; 0 disables the buttons for stepping and replacing.
   */
  count: number;
  /** The index of the current match, or -1. */
  index: number;
  /** Whether the search is still running, so that `count` may increase. */
  isSearching: boolean;
  /** Shows the field and the buttons for replacing. */
  replacing?: { text: string; onChange(text: string): void; onReplace(): void; onReplaceAll(): void };
  /**
   * Gets both values whichever of them changed, so the owner can start the new search from this
   * one call.
   */
  onChange(text: string, isCaseSensitive: boolean): void;
  /**
   * Enter in the search field calls this even when `count` is 0, while the buttons are disabled
   * then.
   */
  onGo(direction: "next" | "prev"): void;
  /** Called to show or hide the replacement field. If omitted, there is no button for that. */
  onShowReplace?(isShown: boolean): void;
  onClose(): void;
  /** Additional options of the editor, such as the range to search. */
  children?: ReactNode;
}

/** A bar for finding and replacing. It doesn't overlap the document, so it never covers a match. */
export function SearchForm(props: SearchFormProps) {
  const { ref, text, isCaseSensitive, count, replacing, onChange, onGo, onShowReplace, onClose } = props;
  // Key events bubble up to here, so Escape closes the bar from its other fields and buttons too,
  // not only from the search field.
  return (
    <search className="tessel-search-form" data-testid="search-form" onKeyDown={onKey("Escape", onClose)}>
      <div>
        <TextField
          ref={ref}
          label={t("find")}
          isLabelHidden
          placeholder={t("find")}
          testId="search-text"
          width={320}
          value={text}
          startSlot={<Icon name="search" />}
          endSlot={<output data-testid="search-count">{statusOf(props)}</output>}
          onChange={(changed) => onChange(changed, isCaseSensitive)}
          onKeyDown={onKey("Enter", ({ shiftKey }) => onGo(shiftKey ? "prev" : "next"))}
        />
        <IconButton
          icon="chevronUp"
          label={t("previous")}
          hotkey="Shift+Enter"
          testId="search-previous"
          tabIndex={-1}
          isDisabled={!count}
          onClick={() => onGo("prev")}
        />
        <IconButton
          icon="chevronDown"
          label={t("next")}
          hotkey="Enter"
          testId="search-next"
          tabIndex={-1}
          isDisabled={!count}
          onClick={() => onGo("next")}
        />
      </div>
      {replacing && (
        <div>
          <TextField
            label={t("replace_with")}
            isLabelHidden
            placeholder={t("replace_with")}
            testId="replace-text"
            width={220}
            value={replacing.text}
            onChange={replacing.onChange}
            onKeyDown={onKey("Enter", replacing.onReplace)}
          />
          <Button testId="replace" isDisabled={!count} onClick={replacing.onReplace}>
            {t("replace")}
          </Button>
          <Button testId="replace-all" isDisabled={!count} onClick={replacing.onReplaceAll}>
            {t("replace_all")}
          </Button>
        </div>
      )}
      {props.children && <div>{props.children}</div>}
      <div>
        <IconButton
          icon="matchCase"
          label={t("match_case")}
          testId="search-form-case-sensitive-checkbox"
          isPressed={isCaseSensitive}
          onClick={() => onChange(text, !isCaseSensitive)}
        />
        {onShowReplace && (
          <IconButton
            icon="replace"
            label={t("show_replace")}
            isPressed={replacing !== undefined}
            onClick={() => onShowReplace(!replacing)}
          />
        )}
        <IconButton icon="close" label={common("close")} hotkey="Esc" onClick={onClose} />
      </div>
    </search>
  );
}

function statusOf({ text, count, index, isSearching }: SearchFormProps): string {
  // `count` is checked first, so matches already show while the search is running. With 12
  // matches, index 2 gives "3 of 12" and index -1 gives "12 found".
  if (count) return index < 0 ? t("count", { count }) : t("position", { number: index + 1, count });
  // Stays empty for an empty text and while searching, since "No matches" would be premature
  // before the search has ended.
  return text && !isSearching ? t("nothing") : "";
}

/**
 * Makes a handler that acts on one key and leaves the others their default effect. The event still
 * bubbles: Enter in a field also reaches the Escape handler of the bar, which ignores it.
 */
function onKey(key: string, act: (event: KeyboardEvent) => void) {
  return (event: KeyboardEvent) => {
    // During composition, Enter and Escape belong to the input method, such as for confirming a
    // word.
    if (event.key !== key || event.nativeEvent.isComposing) return;
    // Keeps Enter from also submitting a form around the bar.
    event.preventDefault();
    act(event);
  };
}
