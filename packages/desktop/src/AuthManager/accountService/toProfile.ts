/*
 * Maps the service's user info to the profile that the application displays, falling back from the
 * real name to the login.
 */
import type { AccountProfile } from "@zorvy/desktop-ipc";
import type { UserInfoAnswer } from "./answers.ts";

/** What the application shows of an account. */
export function toProfile(info: UserInfoAnswer, avatarOrigin: string): AccountProfile {
  const { id, login, default_email: email, is_avatar_empty: lacksAvatar, default_avatar_id: avatarId } = info;
  const fullName = [info.first_name, info.last_name].filter(Boolean).join(" ");
  const profile = { id, name: info.real_name || info.display_name || fullName || login, email };
  // Only an explicit `false` counts as having a picture, so a missing flag leaves `avatarUrl` out.
  if (lacksAvatar !== false || !avatarId) return profile;
  return { ...profile, avatarUrl: new URL(`/get-lmpic/${avatarId}/islands-200`, avatarOrigin).href };
}
