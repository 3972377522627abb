/*
 * Draws one item of the review list as a CommentThread, whether it is a group of revisions, a
 * comment thread or a draft. ReviewCard picks the component by the class of the item, and
 * threadProps gives the three the same key, read-only state and handlers. What change and thread
 * cards tell of the document comes through useDelayedRead, so it can lag behind an edit by about
 * half a second. Decisions leave through the action table, while texts go to the comment commands.
 */
import { CommentField, CommentThread, IconButton, type ThreadEntry } from "@zorvy/design-system";
import { type Action, actionTable, appStore, documentFocus } from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { ResolveControls, useObserved } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import {
  type CommentNode,
  type CommentTextRun,
  commentThreadOf,
  headerFooterKindOf,
  isInReadOnlyText,
  type RevisionAuthor,
  type RevisionCommentAnswerNode,
  RevisionCommentIdentity,
} from "@zorvy/zizove";
import { type CSSProperties, Fragment } from "react";
import { CommentDraft } from "../../comments/CommentDraft.ts";
import { commentStore } from "../../comments/CommentStore.ts";
import {
  addComment,
  answerComment,
  deleteComment,
  editComment,
  resolveThread,
} from "../../comments/commentCommands.ts";
import { commandManager } from "../../editing/CommandManager.ts";
import { currentAuthor } from "../../tracking/newRevision.ts";
import { type DescriptionLine, plainTextOf } from "../descriptions/DescriptionLine.ts";
import { describeGroup } from "../descriptions/describeGroup.ts";
import { summarisePresentText } from "../descriptions/summariseTextItems.ts";
import { answerRevisionGroup, canDiscuss } from "../discussions.ts";
import { RevisionGroup } from "../groups/RevisionGroup.ts";
import { revisionColors } from "../layers/revisionShapes.ts";
import { t as reviewText } from "../messages.ts";
import { type ReviewItem, reviewKeyOf, reviewStore } from "../ReviewStore.ts";
import { acceptActions, rejectActions } from "../reviewActions.ts";
import { t } from "./messages.ts";
import { useDelayedRead } from "./useDelayedRead.ts";

interface CardProps<Kind> {
  card: Kind;
  isCurrent: boolean;
}

/** A card of the panel. Only rendered again when its contents have changed. */
export const ReviewCard = observer(({ card, isCurrent }: CardProps<ReviewItem>) => {
  // The two classes are tested first, and whatever is neither counts as a comment thread. A new
  // kind of item needs its own test above the last return.
  if (card instanceof RevisionGroup) return <ChangeCard card={card} isCurrent={isCurrent} />;
  if (card instanceof CommentDraft) return <DraftCard card={card} isCurrent={isCurrent} />;
  return <ThreadCard card={card} isCurrent={isCurrent} />;
});

const ChangeCard = observer(({ card: group, isCurrent }: CardProps<RevisionGroup>) => {
  // useDelayedRead keeps the function from the first render of a group, so this one may depend on
  // nothing but the group. One destroyed revision is enough to give an empty list, which keeps
  // describeGroup away from nodes that have left the document.
  const lines = useDelayedRead(group, () =>
    group.revisions.some(({ destroyed }) => destroyed) ? [] : describeGroup(group),
  );
  // Stands below the hook because React needs the same hooks in every render.
  if (!lines.length) return null;
  const { discussion, node } = group;
  const isFixed = isInReadOnlyText(node);
  const edge = headerFooterKindOf(node.closestRoot);
  // Read-only text takes precedence over a header or footer. Otherwise the kind completes the
  // message key, so "footer" gives in_footer, and without a kind no note is drawn.
  const position = isFixed ? t("in_note") : edge && t(`in_${edge}`);
  const button = (action: Action<RevisionGroup>, label: string) => (
    <IconButton
      icon={action.icon!}
      label={label}
      data-action={action.name}
      isDisabled={!actionTable.isEnabled(action)}
      onClick={() => actionTable.run(action, "Sidebar", group)}
    />
  );
  // The id is that of the group and not of a comment, so commentOf in threadProps can't look it
  // up. The entry therefore has neither text nor canDelete.
  const change: ThreadEntry = {
    id: group.groupId,
    author: nameOf(group.firstRevision.author),
    date: group.date,
    actions: !isFixed && (
      <>
        {button(acceptActions.card, reviewText("accept"))}
        {button(rejectActions.card, reviewText("reject"))}
      </>
    ),
    content: (
      <div className="zrv-review-lines">
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: Lines have no state.
          <Line key={index} line={line} />
        ))}
        {position && <p className="zrv-review-note">{position}</p>}
      </div>
    ),
  };
  // The change entry takes the place of the first comment of the discussion, hence slice(1): a
  // discussion of three comments gives the change and two answers.
  return (
    <CommentThread
      {...threadProps(group, isCurrent)}
      data-card="change"
      entries={[change, ...(discussion ? commentThreadOf(discussion).slice(1).map(entryOf) : [])]}
      onAnswer={canDiscuss(group) ? (text) => answerRevisionGroup(group, text) !== undefined : undefined}
    />
  );
});

function Line({ line: { label, text, kind } }: { line: DescriptionLine }) {
  // The cast is needed because CSSProperties doesn't know custom properties such as --kind-color.
  // The space at the start of each Fragment separates the words, as they bring none of their own.
  return (
    <p data-clamped data-kind={kind} style={{ "--kind-color": revisionColors[kind] } as CSSProperties}>
      <b>{label}:</b>
      {text.map(({ text, isPlaceholder }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Words have no state.
        <Fragment key={index}> {isPlaceholder ? <i>{text}</i> : <span>{text}</span>}</Fragment>
      ))}
    </p>
  );
}

const ThreadCard = observer(({ card: thread, isCurrent }: CardProps<CommentNode>) => {
  const quote = useDelayedRead(thread, () => quoteOf(thread));
  const isDisabled = useObserved(() => appStore.isReadonly, []);
  // The hooks above must run even for a destroyed thread, so this return can't move up.
  if (thread.destroyed) return null;
  const { done } = thread;
  const [first, ...answers] = commentThreadOf(thread).map(entryOf) as [ThreadEntry, ...ThreadEntry[]];
  // Set only for a revision comment with a finalization. Its recorded words then replace the quote
  // from the document, even if the list is empty, since an empty array is truthy.
  const words = RevisionCommentIdentity.is(thread) ? thread.finalization?.richText : undefined;
  // The spread comes first so that content and actions replace those of the first comment, while
  // its author, date and text stay.
  const head: ThreadEntry = {
    ...first,
    content: words ? (
      <SettledChange words={words} />
    ) : (
      quote && <blockquote className="zrv-review-quote tessel-line">{quote}</blockquote>
    ),
    actions: (
      <ResolveControls
        isResolved={done}
        isDisabled={isDisabled}
        onChange={(isResolved) => resolveThread(thread, isResolved)}
      />
    ),
  };
  return (
    <CommentThread
      {...threadProps(thread, isCurrent)}
      data-card="thread"
      entries={[head, ...answers]}
      isResolved={done}
      onAnswer={(text) => answerComment(thread, text) !== undefined}
    />
  );
});

function SettledChange({ words }: { words: readonly CommentTextRun[] }) {
  return (
    <blockquote className="zrv-review-quote" data-clamped>
      {words.map(({ text, strike }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Words have no state.
        <Fragment key={index}>{strike ? <s>{text}</s> : text}</Fragment>
      ))}
    </blockquote>
  );
}

const DraftCard = observer(({ card: draft, isCurrent }: CardProps<CommentDraft>) => {
  const { hasLostText } = draft;
  // Returns whether a comment was added. The draft is dropped only once the comment exists, so a
  // failed attempt leaves the card in place, and the choice then moves from the draft to the new
  // comment.
  const send = (text: string) => {
    if (hasLostText) return false;
    const comment = addComment(draft.about, text);
    if (!comment) return false;
    commentStore.dropDraft(draft);
    reviewStore.choose(comment);
    return true;
  };
  const field = (
    <CommentField
      purpose="add"
      unsent={commentStore.unsent}
      textKey={draft.key}
      autoFocus={isCurrent}
      isDisabled={appStore.isReadonly || hasLostText}
      onSend={send}
      onCancel={() => commentStore.dropDraft(draft)}
    />
  );
  const content = (
    <>
      {hasLostText && <p className="zrv-review-note">{t("text_gone")}</p>}
      {field}
    </>
  );
  // A draft has no comment yet, so the id is made from its key and must not be used to look one
  // up.
  const entry = { id: `author of ${draft.key}`, author: nameOf(currentAuthor()), content };
  // onSelect must follow the spread to override the shared handler. Selecting a draft only chooses
  // it, without goTo and without moving the focus to the document, away from the field.
  return (
    <CommentThread
      {...threadProps(draft, isCurrent)}
      data-card="draft"
      entries={[entry]}
      onSelect={() => reviewStore.choose(draft)}
    />
  );
});

/** Returns the properties that all kinds of cards have in common. */
function threadProps(card: ReviewItem, isCurrent: boolean) {
  // Looks the comment up when a handler runs, not during rendering. The id must belong to a
  // comment that still exists, as the result is used unchecked.
  const commentOf = (id: string) => commandManager.document.comments.getComment(id)!;
  return {
    threadId: reviewKeyOf(card),
    unsent: commentStore.unsent,
    isCurrent,
    isReadOnly: appStore.isReadonly,
    // Only a pointer moves the focus to the document. With the keyboard this handler leaves it
    // where it is.
    onSelect(by: "pointer" | "key") {
      reviewStore.goTo(card);
      if (by === "pointer") documentFocus.focus();
    },
    onEdit: (id: string, text: string) => editComment(commentOf(id), text) !== undefined,
    onDelete: (id: string) => void deleteComment(commentOf(id)),
  };
}

/** The description of a revision and the decision on it can't be edited. */
function entryOf(comment: CommentNode): ThreadEntry {
  const entry = { id: comment._id, author: nameOf(comment.author), date: comment.date, canDelete: true };
  // The cast only allows the property to be read: a comment without a decision goes on to the last
  // return.
  const { decision } = comment as RevisionCommentAnswerNode;
  // "a" stands for accepted, and any other decision is shown as rejected.
  if (decision)
    return {
      ...entry,
      canDelete: false,
      content: <p className="zrv-review-note">{reviewText(decision === "a" ? "accepted" : "rejected")}</p>,
    };
  return RevisionCommentIdentity.is(comment) ? entry : { ...entry, text: comment.text };
}

function nameOf(author: RevisionAuthor | undefined): string {
  // Uses || and not ??, so that a name of spaces, which trim makes empty, also falls back to the
  // no_author text.
  return author?.name?.trim() || commentText("no_author");
}

/** Returns the text that a thread is about. */
function quoteOf({ range }: CommentNode): string {
  // Covers both a comment without a range and one whose range is no longer alive.
  if (!range?.isAlive) return t("text_gone");
  return plainTextOf(summarisePresentText(range, range.end));
}
