import { type SVGProps, useId } from "react";

const POINTER = "M5 3v16.2l4.1-3.9 2.6 6.2 3-1.2-2.6-6.1h5.7z";
const ROLLER = "M30 5h12v5H30zM42 7h3v6h-8v2h1.5v6h-4v-6H36v-3.5h7.5V8.5H42z";
const PENCIL = "M16 9l.7-2.7 5.3-5.3 2 2-5.3 5.3z";
const EDGE = "#F9F9F9";

// The pointers of other users, which show what they are doing.

/** A pointer with a paint roller: the user is copying a format. */
export function PointerWithRoller(props: SVGProps<SVGSVGElement>) {
  const shadow = useId();
  return (
    <svg aria-hidden="true" width="48" height="24" viewBox="0 0 48 24" fill="none" {...props}>
      <Shadow id={shadow} />
      {[POINTER, ROLLER].map((shape) => (
        <Silhouette key={shape} shape={shape} shadow={shadow} />
      ))}
    </svg>
  );
}

/** A pointer with a pencil: the user is typing. */
export function PointerWithBadge(props: SVGProps<SVGSVGElement>) {
  const [shadow, box] = [useId(), useId()];
  return (
    <svg aria-hidden="true" width="26" height="25" viewBox="0 0 26 25" fill="none" {...props}>
      <Shadow id={shadow} />
      <mask id={box}>
        <path fill="#fff" d="M15 0h10v10H15z" />
      </mask>
      <Silhouette shape={POINTER} shadow={shadow} />
      <g filter={`url(#${shadow})`}>
        <path d={PENCIL} fill="#282828" />
        <path d={PENCIL} stroke={EDGE} mask={`url(#${box})`} />
      </g>
    </svg>
  );
}

/** A dark shape with a light edge, which is visible on any background. */
function Silhouette({ shape, shadow }: { shape: string; shadow: string }) {
  return (
    <>
      <path d={shape} fill="#000" filter={`url(#${shadow})`} />
      <path d={shape} stroke={EDGE} filter={`url(#${shadow})`} />
    </>
  );
}

function Shadow({ id }: { id: string }) {
  return (
    <filter id={id} colorInterpolationFilters="sRGB">
      <feDropShadow dx="0" dy="1" stdDeviation="0.5" floodColor="#000" floodOpacity="0.25" />
    </filter>
  );
}
