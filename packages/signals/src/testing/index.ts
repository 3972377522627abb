import { rootZone } from "../services/Zone.ts";

/**
 * Records the current classes and configurations of all services. Returns a function that restores them, to be called
 * after `service.destroy`. Otherwise, an override lasts as long as the process.
 */
export function saveServiceOverrides(): () => void {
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
