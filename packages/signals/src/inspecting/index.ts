/** For developers who look into a running program. */
export { watchMembers } from "../state/memberChanges.ts";
export { listServices } from "./listServices.ts";
export { type Member, membersOf, readQuietly } from "./readMembers.ts";
