import { VError } from "@zorvy/utils";

/** The server has been reached, and doesn't do what it was asked. */
export class ServerRefusal extends VError {
  constructor(readonly status: number) {
    super("The formula server refuses a request", { additional: { status } });
  }
}
