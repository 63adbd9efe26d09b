/**
 * Finds the German texts that the program can show, so that dictionaries can hold them: what goes through `t` and `tf`,
 * what generated markup says by itself, and whatever else in the code reads like a text for the user. Numbers and names
 * within a text are placeholders: "{0} Songs".
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path/posix';
import { parseSync } from 'vite';
import { hasWords, isText } from './is-text';
import { markupTexts } from './markup-texts';

interface Node {
  type: string;
  [field: string]: unknown;
}
const isNode = (value: unknown): value is Node =>
  value instanceof Object && typeof (value as Node)['type'] === 'string';

/** A node's own fields, in the order in which they stand in the code. */
const childrenOf = (node: Node): Node[] =>
  Object.entries(node)
    .filter(([field]) => field !== 'typeAnnotation' && field !== 'typeArguments' && field !== 'returnType')
    .flatMap(([, value]) => (Array.isArray(value) ? value.filter(isNode) : isNode(value) ? [value] : []));

const nameOf = (node: unknown): string => {
  if (!isNode(node)) return '';
  if (node.type === 'Identifier') return String(node['name']);
  return node.type === 'MemberExpression' ? nameOf(node['property']) : '';
};

const isMarkup = (node: unknown): boolean =>
  isNode(node) && node.type === 'TaggedTemplateExpression' && nameOf(node['tag']) === 'html';

/** Operations whose texts are for the program: selectors, events, keys, what is written to the console. */
const UNSHOWN_CALLS = new Set(
  'querySelector querySelectorAll closest matches addEventListener removeEventListener getElementById byId dispatchEvent Event CustomEvent KeyboardEvent getAttribute setAttribute removeAttribute toggleAttribute hasAttribute getPropertyValue setProperty replaceAll replace split join startsWith endsWith includes test exec match warn error info log Error TypeError SyntaxError DOMException RequestFailed Worker URL RegExp getItem setItem removeItem readText writeText readJson writeJson getContext createElement postMessage fetch Intl NumberFormat DateTimeFormat toLocaleString'.split(
    ' ',
  ),
);

const textOf = (node: Node): string | undefined => {
  if (node.type === 'Literal') return typeof node['value'] === 'string' ? node['value'] : undefined;
  if (node.type !== 'TemplateLiteral') return undefined;
  const quasis = node['quasis'] as { value: { cooked: string } }[];
  return quasis.map(({ value }, index) => (index ? `{${index - 1}}${value.cooked}` : value.cooked)).join('');
};

/** The same for operations that only classes, sets and the like have. */
const UNSHOWN_METHODS = new Set(['add', 'remove', 'toggle', 'contains', 'has', 'get', 'set', 'delete']);

const isUnshown = (callee: unknown) =>
  UNSHOWN_CALLS.has(nameOf(callee)) ||
  (isNode(callee) && callee.type === 'MemberExpression' && UNSHOWN_METHODS.has(nameOf(callee)));

/** What functions and values hold markup: within a text they end it, as any element does. */
function markupNames(node: Node, names: Set<string>): void {
  const returns = (part: unknown) =>
    isNode(part) && /"Markup"/.test(JSON.stringify(part['returnType'] ?? part['typeAnnotation'] ?? ''));
  if (node.type === 'FunctionDeclaration' && returns(node)) names.add(nameOf(node['id']));
  if (node.type === 'VariableDeclarator') {
    const made = node['init'];
    const body = isNode(made) && made.type === 'ArrowFunctionExpression' ? made['body'] : made;
    if (returns(node['id']) || returns(made) || isMarkup(body)) names.add(nameOf(node['id']));
  }
  for (const child of childrenOf(node)) markupNames(child, names);
}

/** Whether what stands in a template is an element, or several, rather than a part of the text around it. */
function holdsMarkup(node: Node, names: ReadonlySet<string>): boolean {
  if (isMarkup(node)) return true;
  switch (node.type) {
    case 'Identifier':
      return names.has(nameOf(node)) || /Icon$/.test(nameOf(node));
    case 'MemberExpression':
      return /icon$/i.test(nameOf(node));
    case 'ConditionalExpression':
      return [node['consequent'], node['alternate']].some((part) => isNode(part) && holdsMarkup(part, names));
    case 'LogicalExpression':
      return isNode(node['right']) && holdsMarkup(node['right'], names);
    case 'ArrowFunctionExpression':
      return isNode(node['body']) && holdsMarkup(node['body'], names);
    case 'CallExpression':
      return names.has(nameOf(node['callee'])) || /^(?:map|flatMap|from)$/.test(nameOf(node['callee']));
    default:
      return false;
  }
}

/** Markup within a tag holds attributes such as `checked`, which are no texts. */
function collect(
  node: Node,
  names: ReadonlySet<string>,
  found: (text: string) => void,
  isWithinTag = false,
): void {
  if (/^TS|^Import|^ExportAll/.test(node.type) && !/^TS(?:As|NonNull|Satisfies)/.test(node.type)) return;
  if (isMarkup(node)) {
    const { quasis, expressions } = node['quasi'] as {
      quasis: { value: { cooked: string } }[];
      expressions: Node[];
    };
    const pieces = quasis.map(({ value }) => value.cooked);
    const areMarkup = expressions.map((part) => holdsMarkup(part, names));
    for (const text of isWithinTag ? [] : markupTexts(pieces, areMarkup)) found(text);
    for (const [index, part] of expressions.entries()) {
      const isAttribute = /<[a-z][^>]*$/i.test(pieces.slice(0, index + 1).join(''));
      collect(part, names, found, isWithinTag || isAttribute);
    }
    return;
  }
  if (node.type === 'CallExpression' || node.type === 'NewExpression') {
    const name = nameOf(node['callee']);
    const [first, ...others] = node['arguments'] as Node[];
    if (/^tf?$/.test(name) && first) {
      for (const text of textsIn(first)) found(text);
      for (const part of others) collect(part, names, found);
      return;
    }
    if (isUnshown(node['callee'])) {
      // What is handed over may still hold functions that show something.
      for (const part of node['arguments'] as Node[]) {
        if (!textOf(part) && part.type !== 'LogicalExpression') collect(part, names, found);
      }
      collect(node['callee'] as Node, names, found);
      return;
    }
  }
  if (node.type === 'BinaryExpression' && /^(?:[!=]==?|in)$/.test(String(node['operator']))) return;
  if (node.type === 'SwitchCase') {
    for (const part of node['consequent'] as Node[]) collect(part, names, found);
    return;
  }
  if (node.type === 'Property' && isNode(node['value'])) {
    collect(node['value'], names, found);
    return;
  }
  const text = textOf(node);
  // Some lists are one text, with commas between.
  const texts = text && /^\S+(?:,\S+){3}$/.test(text) ? text.split(',') : [text];
  for (const one of texts) if (one && isText(one)) found(one);
  for (const child of childrenOf(node)) collect(child, names, found, isWithinTag);
}

/** All texts that an argument may be, whatever it depends on. */
const textsIn = (node: Node): string[] => {
  const text = textOf(node);
  if (text !== undefined) return [text];
  const parts =
    node.type === 'ConditionalExpression' ? [node['consequent'], node['alternate']] : childrenOf(node);
  return parts.filter(isNode).flatMap((part) => (part.type === 'BinaryExpression' ? [] : textsIn(part)));
};

/** Where texts for the user stand. The main process speaks German only, but for the few that it has the page translate. */
const FOLDERS = ['src/page', 'src/shared'];
const TRANSLATED_BY_PAGE = ['src/main/windows/amazon-login.ts', 'src/main/windows/edit-menu.ts'];
/** Names of languages, fonts, and what another program's files are made of. */
const UNSHOWN_FILES =
  /\/facades\/|\/language\/translator\/|\/(?:lay-design|qlc-definitions)\.ts$|\.test\.ts$/;

/** By the feature's folder. A text that several features show stands with the first. */
export function collectTexts(): Map<string, string[]> {
  const files = FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) =>
      join(folder, name.replaceAll('\\', '/')),
    ),
  )
    .filter((name) => name.endsWith('.ts') && !UNSHOWN_FILES.test(name))
    .toSorted()
    .concat(TRANSLATED_BY_PAGE);
  const programs = files.map((name) => {
    const { program } = parseSync(name, readFileSync(name, 'utf8'));
    return { name, program: program as unknown as Node };
  });
  const names = new Set<string>();
  for (const { program } of programs) markupNames(program, names);

  const known = new Set<string>();
  const groups = new Map<string, string[]>();
  for (const { name, program } of programs) {
    const [, side = '', group = '', feature = ''] = name.split('/');
    const place = side === 'page' ? [group, feature].filter((part) => !part.endsWith('.ts')).join('/') : side;
    collect(program, names, (text) => {
      // Feature names are the same with and without their symbol.
      const key = text
        .trim()
        .replace(/\s+/g, ' ')
        .replace(/^(?:✦|💡) /u, '');
      if (known.has(key) || !hasWords(key)) return;
      known.add(key);
      groups.set(place, [...(groups.get(place) ?? []), key]);
    });
  }
  return groups;
}
