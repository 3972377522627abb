export type MemberListener = (owner: object, member: PropertyKey, value: unknown, previous: unknown) => void;

/** Hears of each change of a decorated member. Nobody listens, unless a developer looks into the running program. */
export let onMemberChange: MemberListener | undefined;

/** Tells a listener of each change until the returned function is called. A later listener replaces an earlier one. */
export function watchMembers(listener: MemberListener): () => void {
  onMemberChange = listener;
  return () => {
    if (onMemberChange === listener) onMemberChange = undefined;
  };
}
