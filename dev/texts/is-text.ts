/** Tells texts for the user from names and addresses that the program uses itself. */

/** Words that begin like a text, and are none. */
const NAMES = new Set(
  'ArrowUp ArrowDown ArrowLeft ArrowRight Enter Escape Home End Tab Space Backspace Delete PageUp PageDown Control Shift Content-Type Authorization GET POST DELETE PUT HEAD'.split(
    ' ',
  ),
);
/** Selectors, styles, paths, addresses, drawings, shaders and the like. */
const CODE =
  /\0|^[#.[:@/\\<-]|^[a-z][\w-]*$|^[a-z]+[A-Z]\w*$|^[\w-]+\/[\w-]|[{};]\s*$|=>|\bvar\(|url\(|\.(?:js|css|png|svg|json|exe|html)\b|^(?:\w+:)?\/\/|^[A-Z][a-z]?\d|^[MmLlHhVvCcSsQqTtAaZz][\d\s.-]|^[a-z]\w*(?:[-_.]\w+)+$|^\w+[_.]\w+$|gl_|vec[234]/;

export function isText(text: string): boolean {
  const words = text.replace(/\{\d+\}/g, ' ').trim();
  if (!/[A-Za-zÄÖÜäöüß]{2}/.test(words) || NAMES.has(words) || CODE.test(text)) return false;
  // A sentence, a name, or a word that only German has
  return /^[^a-z]*[A-ZÄÖÜ„][a-zäöüß]|[äöüßÄÖÜ„…–]|[a-zäöüß] [A-ZÄÖÜ-]*[a-zäöüß]/.test(words);
}
