/**
 * Translates whatever the page shows, without the help of those who wrote it: texts, tips, placeholders, and the same
 * again as scripts add and change them. All that one script has changed is translated before the next picture.
 *
 * What a user, a file or a server named keeps its name: such elements have the class `no-i18n`. Options of a choice and
 * texts that a script puts into a field are out of reach, and go through `t`.
 */

const ATTRIBUTES = ['title', 'placeholder', 'aria-label', 'data-tip', 'data-tooltip'] as const;
const UNTOUCHED = '.no-i18n, [data-no-i18n]';
const SKIPPED = `script, style, textarea, input, select, code, pre, [contenteditable="true"], ${UNTOUCHED}`;
/** Their own words are translated, and nothing inside. */
const FIELDS = 'input, textarea, select';
const BUTTONS = 'input[type="button"], input[type="submit"]';
const WORDED = [...ATTRIBUTES.map((name) => `[${name}]`), BUTTONS].join();
/** Numbers, times and symbols have no two letters in a row. */
const WORD = /[A-Za-zÄÖÜäöüß]{2}/;
const LONGEST_TEXT = 2000;

/** French sets its marks apart from the words; no line may begin with one of them, or end with an opening one. */
const keepTogether = (text: string) => text.replace(/ (?=[»!?:;%](?:[\s.,)]|$))|(?<=«) /g, '\u00a0');

/** The German text, and what the page shows in its place. While that still stands there, there is nothing to do. */
interface Translated {
  source: string;
  shown: string;
}
const texts = new WeakMap<Node, Translated>();
const attributes = new WeakMap<Element, Map<string, Translated>>();

/** The German text of what a node shows. */
export function sourceOf(node: Node | null): string {
  if (!node) return '';
  if (node instanceof Text) return texts.get(node)?.source ?? node.data;
  const walker = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  let all = '';
  while (walker.nextNode()) {
    const { data } = walker.currentNode as Text;
    const known = texts.get(walker.currentNode);
    all += known?.shown === data ? known.source : data;
  }
  return all;
}

interface PageTranslator {
  /** Translates what is below a node, and the node itself. */
  walk(root: Node): void;
  /** Follows all changes until the returned function is called. */
  start(): () => void;
}

export function createPageTranslator(t: (german: string) => string): PageTranslator {
  function translateText(node: Text): void {
    const { data } = node;
    if (data.length > LONGEST_TEXT || !WORD.test(data) || texts.get(node)?.shown === data) return;
    if (!node.parentElement || node.parentElement.closest(SKIPPED)) return;
    const translation = t(data);
    const shown = translation === data ? data : keepTogether(translation);
    texts.set(node, { source: data, shown });
    if (shown !== data) node.data = shown;
  }

  function translateAttributes(element: Element): void {
    for (const name of ATTRIBUTES) {
      const source = element.getAttribute(name);
      if (!source || !WORD.test(source)) continue;
      const known = attributes.get(element) ?? new Map<string, Translated>();
      if (known.get(name)?.shown === source) continue;
      // What belongs into a field is the program's own words, also where the names around it are not.
      if (name !== 'placeholder' && element.closest(UNTOUCHED)) continue;
      const shown = t(source);
      attributes.set(element, known.set(name, { source, shown }));
      if (shown !== source) element.setAttribute(name, shown);
    }
    if (element instanceof HTMLInputElement && element.matches(BUTTONS) && element.value) {
      const shown = t(element.value);
      if (shown !== element.value) element.value = shown;
    }
  }

  function walk(root: Node): void {
    if (root instanceof Text) {
      translateText(root);
      return;
    }
    if (root instanceof Element) {
      if (root.matches(FIELDS)) translateAttributes(root);
      if (root.closest(SKIPPED)) return;
      if (root.matches(WORDED)) translateAttributes(root);
      // Long lists come often, and most of their elements say nothing: the browser finds the others quickly.
      for (const element of root.querySelectorAll(WORDED)) {
        const around = element.matches(FIELDS) ? element.parentElement : element;
        if (!around?.closest(SKIPPED)) translateAttributes(element);
      }
    }
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) translateText(walker.currentNode as Text);
  }

  /** An observer hears of changes as soon as the script that made them has ended, before the next picture. */
  function start(): () => void {
    const observer = new MutationObserver((changes) => {
      const changed = new Set(
        changes.flatMap(({ type, target, addedNodes }) =>
          type === 'childList' ? [...addedNodes] : [target],
        ),
      );
      for (const node of changed) if (node.isConnected) walk(node);
    });
    observer.observe(document.documentElement, {
      childList: true,
      subtree: true,
      characterData: true,
      attributeFilter: [...ATTRIBUTES],
    });
    return () => observer.disconnect();
  }

  return { walk, start };
}
