import { observable, service } from "@zorvy/signals";

/** The name and picture of the current user. */
export class UserPortrait {
  @observable.ref accessor name: string | undefined;
  /** The URL of a picture. */
  @observable.ref accessor picture: string | undefined;

  /** Returns the picture for a name, if it is that of the current user. */
  of(name: string): string | undefined {
    return name === this.name ? this.picture : undefined;
  }
}

export const userPortrait = service(UserPortrait);
