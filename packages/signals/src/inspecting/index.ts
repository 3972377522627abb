/** For developers who look into a running program. */
export { type MemberListener, watchMembers } from "../state/memberChanges.ts";
export { type ListedService, listServices } from "./listServices.ts";
export { type Member, membersOf, readQuietly } from "./readMembers.ts";
