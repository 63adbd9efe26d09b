/** Tells texts for the user from names and addresses that the program uses itself. */

/** What begins like a text and is none, or reads the same in every language. */
const NAMES = new Set(
  'Art-Net ArrowUp ArrowDown ArrowLeft ArrowRight Enter Escape Home End Tab Space Backspace Delete PageUp PageDown Control Shift Content-Type Authorization GET POST PUT DELETE Error Bearer WAVEfmt Inter Files High Main Baseline Kavoron Tarsiloo Spotify Deezer Discord Kick Twitch Windows Alexa YOUTUBE SOUNDCLOUD Montserrat Poppins Orbitron Bebas Segoe Bahnschrift'.split(
    ' ',
  ),
);
/** Selectors, styles, paths, addresses, drawings, shaders and the like. */
const CODE =
  /\0|^[#.[:@/\\<-]|^[\w-]+="|<path|^[a-z][\w-]*$|^[a-z]+[A-Z]\w*$|^[\w-]+\/[a-z]|(?<!\{\w+)\}\s*$|[{;]\s*$|=>|\bvar\(|url\(|\bsans-serif|^\S+\.(?:js|css|png|svg|json|exe|html)$|^\S*:\/\/|^[A-Z][a-z]?\d|^[MLHVCSQTA] ?[\d.-]|^[a-z]\w*(?:[-_.]\w+)+$|^\w+[_.]\w+$|^\{0\}[A-Z]|#\w{6}|^(?:Entire )?Screen\b|gl_|vec[234]/;
/** States and places, which look like names of options. */
const SHORT_WORDS = new Set('an aus immer links mittig rechts geteilt weich 80er'.split(' '));
/** Names made of several words, such as those of failures and services. */
const JOINED = /^[A-Z]+[a-z]+(?:[A-Z]+[a-z]*)+$/;
const ADDRESS = /^[a-z]\w*\.(?:exe|org)$/;
const UNITS = /^(?:[\s·,:;→×+/()%–-]|\b(?:[kMG]?bit|kbps|fps|px|ms|[kM]?Hz|dB|BPM|CPU|RAM|ch|s)\b)*$/;

/** Whether a text has anything to translate, wherever it shows. */
export function hasWords(text: string): boolean {
  const words = text.replace(/\{\d+\}|#\w{6}/g, ' ').trim();
  return (
    /[A-Za-zÄÖÜäöüß]{2}/.test(words) &&
    !NAMES.has(words) &&
    ![JOINED, ADDRESS, UNITS].some((kind) => kind.test(words))
  );
}

export function isText(text: string): boolean {
  const words = text.replace(/\{\d+\}/g, ' ').trim();
  if (SHORT_WORDS.has(words)) return true;
  if (!hasWords(text) || CODE.test(text)) return false;
  // German has nouns and letters of its own; lists of names and English remarks within the code have neither.
  return /^z\. B\. |^[^a-z]*[A-ZÄÖÜ„][a-zäöüß]|[äöüßÄÖÜ„…]|\s[„(]?(?:[A-Z]+-)?[A-Z][a-zäöüß]|^[A-ZÄÖÜ-]{6,}$|\([a-zäöü]{5,}\)$|\b\d?[A-Z]+ [a-z]{5}|\b(?:ich|du|nicht|noch|der|die|das|von|im|dieses) \w/.test(
    words,
  );
}
