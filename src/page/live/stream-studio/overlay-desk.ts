/** The overlay's design as the user works on it. Every change is live a moment later, in each overlay that is open. */
import { DEF, merge, readDesignCode } from '../../../shared/overlay-design';
import { presetOver } from '../../../shared/overlay-presets';
import type { OverlayDesign } from '../../../shared/stream-overlay';
import { readJson, writeJson } from '../../core/storage';
import { tf } from '../../core/text';

const DESIGN_KEY = 'kavoron_overlay_cfg_v1';
const OWN_KEY = 'kavoron_overlay_presets_v1';
const MOST_OWN = 30;
/** In milliseconds after the last change, so that a slider's way isn't sent in a hundred pieces. */
const PUSH_DELAY = 50;

interface OwnDesign {
  name: string;
  cfg: OverlayDesign;
}

let design = merge(DEF, undefined);
let pushing: ReturnType<typeof setTimeout> | undefined;

export const currentDesign = () => design;

function push(): void {
  clearTimeout(pushing);
  pushing = undefined;
  writeJson(DESIGN_KEY, design);
  window.DesktopBridge?.overlaySetConfig(design);
}

function designChanged(): void {
  clearTimeout(pushing);
  pushing = setTimeout(push, PUSH_DELAY);
}

function replaceDesign(next: OverlayDesign): void {
  design = next;
  designChanged();
}

/** The program keeps the design; on a new computer it gets the one that this page remembers. */
export async function loadDesign(): Promise<void> {
  design = merge(DEF, readJson(DESIGN_KEY));
  const stored = await window.DesktopBridge?.overlayGetConfig();
  // The user was faster.
  if (!stored || pushing) return;
  if (Object.keys(stored).length === 0) return push();
  design = merge(DEF, stored);
  writeJson(DESIGN_KEY, design);
}

type GroupName = {
  [Name in keyof OverlayDesign]: OverlayDesign[Name] extends object ? Name : never;
}[keyof OverlayDesign];
/** Where a design holds a value: "layout", "theme.accent". */
export type Path =
  | Exclude<keyof OverlayDesign, GroupName>
  | { [Group in GroupName]: `${Group}.${keyof OverlayDesign[Group] & string}` }[GroupName];

export function valueAt(path: Path): unknown {
  return path.split('.').reduce<unknown>((place, key) => (place as Record<string, unknown>)[key], design);
}

export function setValue(path: Path, value: unknown): void {
  const [group = '', key] = path.split('.');
  const place = design as unknown as Record<string, unknown>;
  if (key === undefined) place[group] = value;
  else (place[group] as Record<string, unknown>)[key] = value;
  designChanged();
}

export const loadPreset = (id: string) => replaceDesign(presetOver(design, id));
export const resetDesign = () => replaceDesign(merge(DEF, undefined));
/** Fails for what is no design code. */
export const loadCode = (code: string) => replaceDesign(readDesignCode(code));

export function ownDesigns(): OwnDesign[] {
  const list = readJson(OWN_KEY);
  if (!Array.isArray(list)) return [];
  return list.map((entry: Partial<OwnDesign> | null) => ({
    name: String(entry?.name ?? ''),
    cfg: merge(DEF, entry?.cfg),
  }));
}

/** Says under which name; another design of that name gives way. */
export function saveOwnDesign(typed: string): string {
  const own = ownDesigns();
  const name = typed.trim() || tf('Mein Design {0}', own.length + 1);
  const others = own.filter((other) => other.name.toLowerCase() !== name.toLowerCase());
  writeJson(OWN_KEY, [{ name, cfg: design }, ...others].slice(0, MOST_OWN));
  return name;
}

export function loadOwnDesign(index: number): string | undefined {
  const own = ownDesigns()[index];
  if (own) replaceDesign(own.cfg);
  return own?.name;
}

export function deleteOwnDesign(index: number): void {
  writeJson(OWN_KEY, ownDesigns().toSpliced(index, 1));
}
