import { VError } from "@zorvy/utils";

/** The server has responded, but refused the request. */
export class ServerRefusal extends VError {
  constructor(readonly status: number) {
    super("The formula server refuses a request", { additional: { status } });
  }
}
