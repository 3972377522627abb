import { ServiceState } from "../services/ServiceState.ts";
import { rootZone } from "../services/Zone.ts";

/**
 * From now on, what tests choose for services lasts only until the returned function is called, after `service.destroy`.
 * Without this, the first choice that a process makes for a service lasts as long as the process.
 */
export function limitServiceChoices(): () => void {
  const { states } = rootZone;
  const lasting = [...states];
  for (const [handler, { instance, FinalClass, configures }] of lasting) {
    if (instance === undefined) states.set(handler, new ServiceState(FinalClass, [...configures]));
  }
  return () => {
    for (const [handler, state] of lasting) states.set(handler, state);
  };
}
