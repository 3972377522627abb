import { DocumentKind } from "@zorvy/constants";
import { Icon } from "@zorvy/design-system";

export interface RecentFileIconProps {
  kind: DocumentKind;
  /** Whether the icon is for creating a document. */
  isNew?: boolean;
  isMissing?: boolean;
  hasWarning?: boolean;
}

/** A tile in the colour of a kind of document. */
export function RecentFileIcon({ kind, isNew, isMissing, hasWarning }: RecentFileIconProps) {
  const type = kind === DocumentKind.XLS ? "spreadsheet" : "document";
  return (
    <span className="zrv-file-icon" data-type={type} data-new={isNew} data-missing={isMissing}>
      {isNew ? <Icon name="add" /> : <Icon name={isMissing ? "missingFile" : type} size="md" />}
      {hasWarning && (
        <span className="zrv-file-icon-warning" data-testid="recovery-badge" aria-hidden>
          !
        </span>
      )}
    </span>
  );
}
