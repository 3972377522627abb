/*
 * Hands incoming messages to one calculation server, and posts its events back.
 */
import { CalculationServer, type WorkerRequest } from "@zorvy/calculation";

const server = new CalculationServer((event) => postMessage(event));

addEventListener("message", ({ data }: MessageEvent<WorkerRequest>) => server.receive(data));
