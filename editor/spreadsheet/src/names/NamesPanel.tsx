/*
 * Lists the user's defined names as cards, below a form that names the selected cells. The list is
 * read from the workbook on each render, and the card of the name that matches the selection is
 * marked as current. In a read-only workbook the form is left out, but the cards remain.
 */
import { Button, EmptyPanel, TextField, VirtualList } from "@zorvy/design-system";
import { appStore, documentFocus } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { commandManager } from "../editing/CommandManager.ts";
import { nameOfSelection, nameSelection } from "../selection/goToRange.ts";
import { type ListedName, listUserNames } from "./listUserNames.ts";
import { t } from "./messages.ts";
import { NameCard } from "./NameCard.tsx";
import "./NamesPanel.css";

const keyOf = ({ key }: ListedName) => key;

/** All defined names of the workbook. Each can be renamed, deleted, or refer to other cells. */
export const NamesPanel = observer(() => {
  const names = listUserNames(commandManager.model.workbook.definedNames.definedName);
  const selected = nameOfSelection();
  // Compares nodes by identity, which works because `listUserNames` passes on the workbook's own
  // node objects. If the selection has no name, no card is current.
  const current = names.find(({ node }) => node === selected)?.key;
  return (
    <>
      {!appStore.isReadonly && <NewName />}
      {names.length ? (
        <VirtualList label={t("names")} items={names} keyOf={keyOf} usualHeight={77} gap={8} currentKey={current}>
          {({ node, key }) => <NameCard node={node} isCurrent={key === current} />}
        </VirtualList>
      ) : (
        <EmptyPanel icon="bookmark" text={t("empty")} />
      )}
    </>
  );
});

function NewName() {
  const [name, setName] = useState("");
  const add = () => {
    // A name that `nameSelection` doesn't accept stays in the field, so the user can correct it.
    if (!name.trim() || !nameSelection(name.trim())) return;
    setName("");
    documentFocus.focus();
  };
  return (
    <form
      className="zrv-new-name"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and reload the page.
        event.preventDefault();
        add();
      }}
    >
      <TextField label={t("new_name")} testId="new-name" value={name} onChange={setName} />
      <Button type="submit" isDisabled={!name.trim()}>
        {t("add")}
      </Button>
    </form>
  );
}
