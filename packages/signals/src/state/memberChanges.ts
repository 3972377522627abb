export type MemberListener = (owner: object, member: PropertyKey, value: unknown, previous: unknown) => void;

/** Called for each change of a decorated member. Only set while a developer inspects the running program. */
export let onMemberChange: MemberListener | undefined;

/**
 * Calls a listener for each change of a decorated member until the returned function is called. Replaces an earlier
 * listener.
 */
export function watchMembers(listener: MemberListener): () => void {
  onMemberChange = listener;
  return () => {
    if (onMemberChange === listener) onMemberChange = undefined;
  };
}
