import { EmptyPanel, VirtualList } from "@zorvy/design-system";
import type { ReactNode } from "react";
import type { Action } from "../actions/Action.ts";
import { ActionButton } from "../controls/ActionButton.tsx";
import { t } from "./messages.ts";

interface CommentPanelProps<Card> {
  label: string;
  /** Content above the list. */
  head?: ReactNode;
  cards: readonly Card[];
  keyOf(card: Card): string;
  currentKey: string | undefined;
  /** The text that is shown if there are no cards. */
  emptyText: string;
  newComment: Action;
  children(card: Card): ReactNode;
}

/** The content of the sidebar with the comments of a document. */
export function CommentPanel<Card>({ head, emptyText, newComment, cards, ...list }: CommentPanelProps<Card>) {
  return (
    <>
      {head}
      {cards.length ? (
        <VirtualList {...list} items={cards} usualHeight={84} gap={4} />
      ) : (
        <EmptyPanel icon="comment" text={emptyText}>
          <ActionButton action={newComment} place="Sidebar">
            {t("new_comment")}
          </ActionButton>
        </EmptyPanel>
      )}
    </>
  );
}
