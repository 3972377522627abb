import { useContext } from "react";
import { GlobalBarContext } from "./GlobalBarContext.ts";

/** The offer of a better plan. It calls for attention once if the server wants that. */
export function PlanOffer({ text, isAnimated }: { text: string; isAnimated: boolean }) {
  const { preventAnimation } = useContext(GlobalBarContext);
  return <span className={isAnimated && !preventAnimation ? "zrv-plan-offer" : undefined}>{text}</span>;
}
