import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { defineConfig } from 'electron-vite';
import { build, type Plugin } from 'vite';

const CHROMIUM = 'chrome150';

/**
 * What must run before the page's body is parsed can't be a module. These are compiled to classic scripts, which
 * the page's head names by the address on the left.
 */
const BLOCKING_SCRIPTS = {
  'page/window-variant.js': 'src/page/frame/window-variant.ts',
};

function blockingScripts(): Plugin {
  return {
    name: 'blocking-scripts',
    async generateBundle() {
      for (const [fileName, entry] of Object.entries(BLOCKING_SCRIPTS)) {
        const result = await build({
          configFile: false,
          logLevel: 'warn',
          publicDir: false,
          build: { write: false, target: CHROMIUM, lib: { entry, formats: ['iife'], name: 'blocking' } },
        });
        for (const bundle of [result].flat()) {
          const source = 'output' in bundle && bundle.output[0].code;
          if (source) this.emitFile({ type: 'asset', fileName, source });
        }
      }
    },
  };
}

/** Dictionaries ship as they stand. */
function dictionaries(): Plugin {
  return {
    name: 'dictionaries',
    writeBundle: ({ dir = '' }) => cp('lang', join(dir, 'lang'), { recursive: true, force: true }),
  };
}

export default defineConfig({
  main: {
    // The stand-in runs the main process on the Node.js that is installed.
    build: { target: 'node20.19', rolldownOptions: { input: 'src/main/index.ts' } },
  },
  preload: {
    // A sandboxed preload can't be a module.
    build: {
      externalizeDeps: false,
      rolldownOptions: {
        input: 'src/preload/index.ts',
        output: { format: 'cjs', entryFileNames: '[name].cjs' },
      },
    },
  },
  renderer: {
    root: 'src',
    publicDir: '../assets',
    plugins: [blockingScripts(), dictionaries()],
    build: {
      outDir: 'out/renderer',
      target: CHROMIUM,

      rolldownOptions: { input: { page: 'src/page/index.html', splash: 'src/splash/index.html' } },
    },
  },
});
