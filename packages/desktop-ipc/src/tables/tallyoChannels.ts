import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";

const segment = v.pipe(v.string(), v.nonEmpty());

/** The endpoint for a renderer's usage events. An event is identified by its path. */
export const tallyoChannels = () => ({
  Event: defineEndpoint("tallyo:event", "main", {
    request: v.pipe(v.array(segment), v.minLength(1), v.maxLength(16)),
    refusal: "malformed",
  }),
});

export type TallyoChannels = ReturnType<typeof tallyoChannels>;
