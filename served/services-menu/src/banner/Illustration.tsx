/** A picture of a window with a document on a desk. */
export function Illustration() {
  // Shapes are painted in order, so the window's frame must come before its page and title bar,
  // and the circle before the white arrow on it. The picture is decorative, so it is hidden from
  // assistive technology.
  return (
    <svg width="56" height="50" viewBox="0 0 56 50" aria-hidden focusable="false">
      <rect x="5" y="4" width="46" height="32" rx="4" fill="#dbe7ff" />
      <rect x="9" y="8" width="38" height="24" rx="2" fill="#fff" />
      <rect x="9" y="8" width="38" height="5" rx="2" fill="#3b82f6" />
      <path d="M14 18h22M14 22h28M14 26h16" stroke="#9db8ea" strokeWidth="2" strokeLinecap="round" />
      <path d="M24 36h8l2 7H22z" fill="#b9cdf5" />
      <rect x="15" y="43" width="26" height="3" rx="1.5" fill="#8fabe0" />
      <circle cx="45" cy="34" r="8" fill="#3b82f6" />
      <path d="M45 29.5v8m-3.2-3.2 3.2 3.2 3.2-3.2" stroke="#fff" strokeWidth="1.8" strokeLinecap="round" fill="none" />
    </svg>
  );
}
