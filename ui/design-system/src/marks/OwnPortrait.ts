import { observable, service } from "@zorvy/signals";

/** What the user looks like, wherever people are shown by their names. */
export class OwnPortrait {
  @observable.ref accessor name: string | undefined;
  /** The address of a picture. */
  @observable.ref accessor picture: string | undefined;

  /** The picture of a person, if it is the user. */
  of(name: string): string | undefined {
    return name === this.name ? this.picture : undefined;
  }
}

export const ownPortrait = service(OwnPortrait);
