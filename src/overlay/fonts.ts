/** The design's fonts. Four come from the web the first time that a design wants them; without it the next best shows. */

const FONTS: Readonly<Record<string, string>> = {
  segoe: "'Segoe UI'",
  bahn: "'Bahnschrift', 'Bahnschrift SemiCondensed'",
  mono: "'Cascadia Code', Consolas, monospace",
  montserrat: "'Montserrat'",
  poppins: "'Poppins'",
  orbitron: "'Orbitron'",
  bebas: "'Bebas Neue'",
};

const SERVICE = 'https://fonts.googleapis.com';
const GFONTS: Readonly<Record<string, string>> = {
  montserrat: 'Montserrat:wght@400;600;800',
  poppins: 'Poppins:wght@400;600;800',
  orbitron: 'Orbitron:wght@500;700;900',
  bebas: 'Bebas+Neue',
};

const loaded = new Set<string>();

/** The family list of a design's font. */
export function useFont(font: string): string {
  const request = Object.hasOwn(GFONTS, font) && GFONTS[font];
  if (request && !loaded.has(font)) {
    loaded.add(font);
    const sheet = document.createElement('link');
    sheet.rel = 'stylesheet';
    sheet.href = `${SERVICE}/css2?family=${request}&display=swap`;
    document.head.append(sheet);
  }
  return (Object.hasOwn(FONTS, font) && FONTS[font]) || "'Segoe UI'";
}
