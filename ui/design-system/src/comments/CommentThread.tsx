import { formatDay, formatTime } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { type ComponentProps, type KeyboardEvent, type MouseEvent, memo, type ReactNode, useState } from "react";
import { IconButton } from "../buttons/IconButton.tsx";
import { keepFocus } from "../focus/keepFocus.ts";
import { Avatar } from "../marks/Avatar.tsx";
import { colorOfPerson } from "../marks/colorOfPerson.ts";
import { initialsOf } from "../marks/initialsOf.ts";
import { userPortrait } from "../marks/UserPortrait.ts";
import { DropdownMenu } from "../menus/DropdownMenu.tsx";
import { CommentField } from "./CommentField.tsx";
import { t } from "./messages.ts";
import { replyKeyOf, type UnsentTexts } from "./UnsentTexts.ts";
import "./comments.css";

/** Light enough for dark text. */
const AUTHOR_COLORS = ["#D6E4FF", "#D3F0DF", "#FFE3C7", "#EADCFB", "#FBD9E3", "#CDEEF2", "#EEE9C0"];
const colorsOfAuthors = new Map<string, string>();

/** A comment of a thread, or the subject of the thread. */
export interface ThreadEntry {
  id: string;
  author: string;
  /** ISO 8601. */
  date?: string;
  /** Text that the user can edit. */
  text?: string;
  /** Shown above the text or instead of it. */
  content?: ReactNode;
  /** Buttons next to the author. */
  actions?: ReactNode;
  canDelete?: boolean;
}

export interface CommentThreadProps extends Omit<ComponentProps<"article">, "id" | "onSelect" | "children"> {
  /** The key of the thread's unsent reply. */
  threadId: string;
  entries: readonly ThreadEntry[];
  unsent: UnsentTexts;
  /** Whether this is the current thread, which shows long texts completely and has a field for a reply. */
  isCurrent: boolean;
  isResolved?: boolean;
  isReadOnly?: boolean;
  /** Called when the user has clicked the thread, or pressed Enter on it. */
  onSelect(by: "pointer" | "key"): void;
  /** Both return whether the text was accepted. Without `onAnswer`, there is no field for a reply. */
  onAnswer?(text: string): boolean;
  onEdit?(id: string, text: string): boolean;
  onDelete?(id: string): void;
}

/** The card of a discussion, with its comments and a field for a reply. */
export const CommentThread = observer((props: CommentThreadProps) => {
  const {
    threadId,
    entries,
    unsent,
    isCurrent,
    isResolved,
    isReadOnly,
    onSelect,
    onAnswer,
    onEdit,
    onDelete,
    ...rest
  } = props;
  const answerKey = replyKeyOf(threadId);
  const handleClick = ({ target, currentTarget }: MouseEvent) => {
    const element = target as Element;
    // React also reports clicks in menus of the card. If the user has selected text, they want to copy it.
    const isOnCard = currentTarget.contains(element) && !element.closest("button, .tessel-comment-field");
    if (isOnCard && !(currentTarget.contains(getSelection()!.anchorNode) && String(getSelection())))
      onSelect("pointer");
  };
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.target !== event.currentTarget) return;
    // Otherwise, a field that gets the focus now would insert a line break.
    event.preventDefault();
    onSelect("key");
  };
  return (
    <article
      {...rest}
      className="tessel-thread"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the Enter key on the card moves the focus to its text.
      tabIndex={0}
      aria-current={isCurrent}
      data-resolved={isResolved}
      onClick={handleClick}
      onKeyDown={handleKey}
    >
      {entries.map((entry) => (
        <Entry key={entry.id} entry={entry} thread={props} />
      ))}
      {onAnswer && ((isCurrent && !isReadOnly) || unsent.get(answerKey)) && (
        <CommentField purpose="answer" unsent={unsent} textKey={answerKey} isDisabled={isReadOnly} onSend={onAnswer} />
      )}
    </article>
  );
});

const Entry = observer(({ entry, thread }: { entry: ThreadEntry; thread: CommentThreadProps }) => {
  const { id, author, date, text, content, actions, canDelete } = entry;
  const { unsent, isReadOnly, onEdit, onDelete } = thread;
  // A field that is rendered again with its unsent text must not take the focus.
  const [wantsFocus, setWantsFocus] = useState(false);
  const edit = () => {
    if (unsent.get(id) === undefined) unsent.set(id, text!);
    setWantsFocus(true);
  };
  const items = [
    ...(text === undefined ? [] : [{ itemKey: "edit", icon: "edit", onAction: edit } as const]),
    ...(canDelete ? [{ itemKey: "delete", icon: "delete", onAction: () => onDelete?.(id) } as const] : []),
  ].map((item) => ({ ...item, label: t(item.itemKey), testId: `comment-${item.itemKey}` }));
  return (
    <div className="tessel-comment">
      <div className="tessel-comment-head">
        <Avatar name={author} src={userPortrait.of(author)} monogram={monogramOf(author)} isCompact />
        <div className="tessel-comment-by">
          <span className="tessel-line">{author}</span>
          <When date={date} />
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: a click must not move the focus. */}
        <div className="tessel-comment-actions" onMouseDown={keepFocus}>
          {actions}
          {items.length > 0 && !isReadOnly && (
            <DropdownMenu
              placement="bottom-end"
              items={items}
              trigger={<IconButton icon="more" label={t("more")} testId="comment-menu" />}
            />
          )}
        </div>
      </div>
      {content}
      {unsent.get(id) === undefined ? (
        text && <p className="tessel-comment-text">{text}</p>
      ) : (
        <CommentField
          purpose="save"
          unsent={unsent}
          textKey={id}
          sent={text}
          autoFocus={wantsFocus}
          isDisabled={isReadOnly}
          onSend={(words) => onEdit!(id, words)}
        />
      )}
    </div>
  );
});

/** Files without a date omit it or contain one before 1970. */
const When = memo(({ date }: { date: string | undefined }) => {
  const time = Date.parse(date ?? "");
  if (!(time > 0)) return null;
  return (
    <time className="tessel-line" dateTime={date}>
      {formatDay(time)}, {formatTime(time)}
    </time>
  );
});

function monogramOf(name: string) {
  const color = colorsOfAuthors.get(name) ?? colorOfPerson(name, AUTHOR_COLORS, colorsOfAuthors.values());
  colorsOfAuthors.set(name, color);
  return { letters: initialsOf(name), color };
}
