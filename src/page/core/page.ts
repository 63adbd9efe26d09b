/**
 * How the page's modules meet: operations that any module may replace or wrap, and values that all of them share.
 * The module that owns an entry adds it to the interface with `declare module`, and to the table with `provide`.
 */

/** Replaceable operations of the page. Always call them through the table: `page.showToast('…')`. */
// biome-ignore lint/suspicious/noEmptyInterface: modules merge their entries into it
export interface PageOperations {}
export const page = {} as PageOperations;

/** Values that several folders read or write. */
// biome-ignore lint/suspicious/noEmptyInterface: modules merge their entries into it
export interface PageState {}
export const state = {} as PageState;

/** The operations of the host and the server: the same for the desktop program, the browser and the phones. */
// biome-ignore lint/suspicious/noEmptyInterface: modules merge their entries into it
export interface ApiOperations {}
export const API = {} as ApiOperations;

/** Puts a module's own entries into `page`, `state` or `API`. */
export function provide<Table extends object>(table: Table, entries: NoInfer<Partial<Table>>): void {
  Object.assign(table, entries);
}

type OperationName<Table> = {
  [Name in keyof Table]-?: NonNullable<Table[Name]> extends (...args: never[]) => unknown ? Name : never;
}[keyof Table];

/**
 * Puts a layer on an operation and returns the operation beneath, for the layer to call:
 *
 *     const beneath = wrap(page, 'showToast', (text) => beneath(`♪ ${text}`));
 *
 * The layer that was put on last is the outermost. Pass a call on before your first `await`, so that callers who
 * change shared values right after the call find them where they expect them.
 */
export function wrap<Table extends object, Name extends OperationName<Table>>(
  table: Table,
  name: Name,
  layer: NonNullable<Table[Name]>,
): NonNullable<Table[Name]> {
  const beneath = table[name];
  if (!beneath) throw new Error(`Nothing to wrap: ${String(name)} is not there yet`);
  table[name] = layer;
  return beneath;
}
