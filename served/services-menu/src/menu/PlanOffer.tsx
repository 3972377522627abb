import { useContext } from "react";
import { GlobalBarContext } from "./GlobalBarContext.ts";

/** The offer of a better plan. It is animated once if the server requests that. */
export function PlanOffer({ text, isAnimated }: { text: string; isAnimated: boolean }) {
  const { preventAnimation } = useContext(GlobalBarContext);
  return <span className={isAnimated && !preventAnimation ? "zrv-plan-offer" : undefined}>{text}</span>;
}
