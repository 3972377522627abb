import { Icon, type IconName, Tooltip } from "@zorvy/design-system";

interface StateSignProps<State extends string> {
  /** All that it can ever say. It keeps room for the longest. */
  looks: readonly (readonly [state: State, icon: IconName, label: string])[];
  /** Nothing is said without one. */
  state: State | undefined;
  /** What there is to say besides. In a narrow window the label is only here. */
  explanation?: string;
  /** Whether something is under way that decides about the state. */
  isBusy?: boolean;
}

/** Says behind the document's name how that is kept. */
export function StateSign<State extends string>({ looks, state, explanation, isBusy = false }: StateSignProps<State>) {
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
