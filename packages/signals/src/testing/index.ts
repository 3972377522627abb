import { rootZone } from "../services/Zone.ts";

/**
 * Notes which classes and configurations services have now, and returns what goes back to them, to be called after
 * `service.destroy`. Otherwise the first choice that a process makes for a service lasts as long as the process.
 */
export function keepServiceChoices(): () => void {
  const { states } = rootZone;
  const kept = Array.from(states, ([handler, state]) => {
    const { FinalClass, configures } = state;
    return { handler, state, FinalClass, configures: [...configures] };
  });
  return () => {
    for (const { handler, state, FinalClass, configures } of kept) {
      state.FinalClass = FinalClass;
      state.configures.splice(0, state.configures.length, ...configures);
      states.set(handler, state);
    }
  };
}
