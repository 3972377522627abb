import { Avatar, Badge, Tooltip } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import type { Collaborator } from "./Collaborator.ts";
import { collaborators } from "./Collaborators.ts";
import { selectionSharing } from "./SelectionSharing.ts";
import "./CollaboratorList.css";

const { t } = createMessages({
  people: { ru: "Сейчас в документе", en: "In the document now", tr: "Şu anda belgede", kk: "Қазір құжатта" },
});

/** If there are more users, the last one is replaced by a count of the rest. */
const MAX_SHOWN = 4;

/** Shows the other users who have the document open. Clicking a user scrolls to their position. */
export const CollaboratorList = observer(() => {
  const { others } = collaborators;
  const count = others.length > MAX_SHOWN ? MAX_SHOWN - 1 : others.length;
  const rest = others.slice(count);
  return (
    <ul className="zrv-people" aria-label={t("people")} data-testid="people">
      {others.slice(0, count).map((other) => (
        <li key={other.id}>
          <Avatar
            isCompact
            name={other.name}
            src={other.user.avatar}
            monogram={{ color: other.color, letters: other.shortName, onClick: () => goTo(other) }}
          />
        </li>
      ))}
      {rest.length > 0 && (
        <li>
          <Tooltip content={rest.map(({ name }) => name).join("\n")}>
            <Badge>+{rest.length}</Badge>
          </Tooltip>
        </li>
      )}
    </ul>
  );
});

function goTo(collaborator: Collaborator): void {
  selectionSharing.reveal(collaborator);
  documentFocus.focus();
}
