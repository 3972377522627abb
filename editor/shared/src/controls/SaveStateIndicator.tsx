import { Icon, type IconName, Tooltip } from "@zorvy/design-system";

interface StateSignProps<State extends string> {
  /** All possible states. The width is that of the longest label. */
  looks: readonly (readonly [state: State, icon: IconName, label: string])[];
  /** If it is `undefined`, no state is shown. */
  state: State | undefined;
  /** The text of the tooltip, by default the label. In a narrow window the label is only shown there. */
  explanation?: string;
  /** Whether an operation is running that will change the state. */
  isBusy?: boolean;
}

/** Shows the save state after the name of the document. */
export function SaveStateIndicator<State extends string>({
  looks,
  state,
  explanation,
  isBusy = false,
}: StateSignProps<State>) {
  const shown = looks.find(([name]) => name === state);
  return (
    <Tooltip content={explanation ?? shown?.[2]}>
      <div className="zrv-save-state" role="status" data-testid="save-state" data-state={state} aria-busy={isBusy}>
        {looks.map(([name, icon, label]) => (
          <span key={name} aria-hidden={name !== state}>
            <Icon name={icon} size="xs" />
            <span>{label}</span>
          </span>
        ))}
      </div>
    </Tooltip>
  );
}
