/*
 * Shows the document's name in the header and, if renaming is possible, lets the user edit it in
 * place. Typing only changes a local draft. Leaving the field hands the trimmed draft to the store
 * unless it is empty or unchanged, and then drops it, so that the field shows the store's title
 * again even if the renaming failed.
 */
import { TextField, Tooltip } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { documentFocus } from "../input/DocumentFocus.ts";
import { documentTitleStore } from "./DocumentTitleStore.ts";

const { t } = createMessages({
  title: { ru: "Название документа", en: "Document title", tr: "Belge adı", kk: "Құжат атауы" },
});

const MAX_LENGTH = 250;

/** The name of the document: a field if the session can rename it, otherwise plain text. */
export const TitleInput = observer(() => {
  const { title, canRename, isSaved } = documentTitleStore;
  // `undefined` means that there is no draft; an empty string is one, so the user can clear the
  // field.
  const [typed, setTyped] = useState<string>();
  if (!canRename) {
    return (
      <Tooltip content={title}>
        <h1 className="zrv-title tessel-line">{title}</h1>
      </Tooltip>
    );
  }
  const commit = async () => {
    const name = typed?.trim();
    if (name && name !== title) await documentTitleStore.rename(name);
    setTyped(undefined);
  };
  return (
    <TextField
      label={t("title")}
      isLabelHidden
      value={typed ?? title}
      maxLength={MAX_LENGTH}
      isReadOnly={!isSaved}
      onChange={setTyped}
      onBlur={commit}
      onKeyDown={(event) => {
        if (event.key === "Escape") setTyped(undefined);
        if (event.key !== "Enter") return;
        // The document must not receive the key.
        event.preventDefault();
        // Enter relies on the focus leaving the field, which triggers `commit` through `onBlur`.
        documentFocus.focus();
      }}
    />
  );
});
