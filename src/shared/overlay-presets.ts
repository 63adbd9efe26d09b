/** The overlay designs that come with the program. */
import { DEF, type DesignChanges, merge } from './overlay-design';
import type { OverlayDesign } from './stream-overlay';

interface Preset {
  id: string;
  name: string;
  /** Three colours that stand for it. */
  swatch: readonly [string, string, string];
  changes: DesignChanges;
}

export const PRESETS: readonly Preset[] = [
  { id: 'glass', name: 'Glas', swatch: ['#0a0b10', '#00d9ff', '#7c6cff'], changes: {} },
  {
    id: 'neon',
    name: 'Neon',
    swatch: ['#05010a', '#ff2bd6', '#00f0ff'],
    changes: {
      theme: {
        bg: 'solid',
        bgColor: '#05010a',
        bgOpacity: 0.85,
        accent: '#ff2bd6',
        accent2: '#00f0ff',
        radius: 14,
        font: 'orbitron',
        upper: true,
      },
      viz: { style: 'bars', place: 'below', bars: 40, opacity: 0.95, glow: true },
      fx: { pulse: 0.7, glow: 1, particles: 0.5, borderRun: true, beatFlash: 0.6, chroma: 0.4 },
      anim: { change: 'glitch' },
    },
  },
  {
    id: 'minimal',
    name: 'Minimal',
    swatch: ['#000000', '#ffffff', '#9aa0b0'],
    changes: {
      theme: { bg: 'none', accent: '#ffffff', accent2: '#9aa0b0', shadow: true },
      show: { cover: false, times: false, eq: false, label: false },
      viz: { style: 'off' },
      fx: { pulse: 0, glow: 0, beatFlash: 0 },
      anim: { change: 'fade' },
    },
  },
  {
    id: 'zt',
    name: 'RE-Ruroziv',
    swatch: ['#070b18', '#00b4ff', '#ff2d3c'],
    changes: {
      theme: {
        bg: 'solid',
        bgColor: '#070b18',
        bgOpacity: 0.9,
        accent: '#00b4ff',
        accent2: '#ff2d3c',
        radius: 6,
        font: 'bahn',
        upper: true,
        border: true,
      },
      labelText: 'Now Playing',
      viz: { style: 'led', place: 'inside', bars: 28, opacity: 0.35 },
      fx: { pulse: 0.3, glow: 0.5, beatFlash: 0.2 },
      anim: { change: 'drop' },
    },
  },
  {
    id: 'synth',
    name: 'Synthwave',
    swatch: ['#2b0b3f', '#ff7a18', '#ff2bd6'],
    changes: {
      theme: {
        bg: 'gradient',
        bgColor: '#2b0b3f',
        bgColor2: '#0b1a4a',
        bgOpacity: 0.85,
        accent: '#ff7a18',
        accent2: '#ff2bd6',
        font: 'bebas',
        radius: 12,
      },
      viz: { style: 'wave', place: 'behind', bars: 48, opacity: 0.8 },
      fx: { pulse: 0.5, glow: 0.8, borderRun: true },
      anim: { change: 'zoom' },
    },
  },
  {
    id: 'vinyl',
    name: 'Vinyl',
    swatch: ['#141414', '#f5c26b', '#c96d3a'],
    changes: {
      layout: 'vinyl',
      theme: {
        bg: 'glass',
        bgColor: '#141414',
        accent: '#f5c26b',
        accent2: '#c96d3a',
        font: 'montserrat',
        radius: 60,
      },
      viz: { style: 'circle', bars: 36, opacity: 0.85 },
      fx: { pulse: 0.3, glow: 0.4, spin: true },
      anim: { change: 'flip' },
    },
  },
  {
    id: 'ticker',
    name: 'Ticker',
    swatch: ['#0c0f18', '#2ed573', '#1e90ff'],
    changes: {
      layout: 'bar',
      anchor: 'bc',
      margin: 0,
      theme: {
        bg: 'solid',
        bgColor: '#0c0f18',
        bgOpacity: 0.92,
        radius: 0,
        accent: '#2ed573',
        accent2: '#1e90ff',
      },
      show: { next: true, bpm: true },
      viz: { style: 'mirror', place: 'inside', bars: 64, opacity: 0.25 },
      anim: { change: 'slide' },
    },
  },
  {
    id: 'party',
    name: 'Party',
    swatch: ['#000000', '#ff0055', '#00ffaa'],
    changes: {
      theme: { bg: 'glass', colorMode: 'rainbow' },
      viz: { style: 'mirror', place: 'screen', bars: 64, opacity: 0.6, glow: true },
      fx: {
        pulse: 1,
        glow: 1,
        shake: 0.6,
        particles: 1,
        rainbowSpeed: 2.2,
        chroma: 0.7,
        borderRun: true,
        beatFlash: 0.8,
      },
      anim: { change: 'zoom' },
    },
  },
  {
    id: 'cover',
    name: 'Cover-Farben',
    swatch: ['#111', '#888', '#bbb'],
    changes: {
      layout: 'big',
      anchor: 'br',
      theme: { colorMode: 'cover', bg: 'glass', radius: 20 },
      viz: { style: 'wave', place: 'inside', opacity: 0.5 },
      fx: { pulse: 0.4, glow: 0.8 },
    },
  },
  {
    id: 'popup',
    name: 'Pop-up',
    swatch: ['#0a0b10', '#ffd166', '#ef476f'],
    changes: {
      layout: 'pill',
      anchor: 'tc',
      theme: { accent: '#ffd166', accent2: '#ef476f' },
      viz: { style: 'off' },
      fx: { pulse: 0.4, glow: 0.7, spin: true },
      anim: { change: 'drop', popup: 8 },
    },
  },
];

/** The preset in place of a design. What the text file says concerns no looks, and stays. */
export function presetOver(
  { writeTxt, txtTemplate, txtWhenPaused }: OverlayDesign,
  id: string,
): OverlayDesign {
  const changes = PRESETS.find((preset) => preset.id === id)?.changes;
  return merge(merge(DEF, { writeTxt, txtTemplate, txtWhenPaused }), changes);
}
