import { readdirSync, readFileSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { defineConfig } from 'electron-vite';
import { build, type Plugin } from 'vite';

const CHROMIUM = 'chrome150';

/**
 * What must run before the page's body is parsed can't be a module. These are compiled to classic scripts, which
 * the page's head names by the address on the left.
 */
const BLOCKING_SCRIPTS = {
  'page/head.js': 'src/page/head.ts',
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

/**
 * Has the page's own script fetched while the blocking ones still run. Browsers don't look ahead past a content security
 * policy, so it must stand before them; as a module it waits for the whole page anyway.
 */
function earlyModule(): Plugin {
  return {
    name: 'early-module',
    transformIndexHtml: {
      order: 'post',
      handler: (markup) =>
        markup.replace(/(\s*<!-- settings -->.*?)(\s*<script type="module"[^>]*><\/script>)/s, '$2$1'),
    },
  };
}

/** Streaming software may bring an older browser than the program's own. */
const OLDEST_STREAM_CHROMIUM = 'chrome103';

/** The overlay is served as one file, with its scripts and styles inside. */
function overlayPage(): Plugin {
  return {
    name: 'overlay-page',
    async generateBundle() {
      const result = await build({
        configFile: false,
        logLevel: 'warn',
        root: 'src/overlay',
        publicDir: false,
        build: { write: false, target: OLDEST_STREAM_CHROMIUM, modulePreload: false },
      });
      const files = [result].flat().flatMap((bundle) => ('output' in bundle ? bundle.output : []));
      const textOf = (address: string) => {
        const file = files.find(({ fileName }) => address.endsWith(fileName));
        if (!file) throw new Error(`The overlay lacks ${address}`);
        return file.type === 'chunk' ? file.code : String(file.source);
      };
      const source = textOf('index.html')
        .replace(
          /<script type="module"[^>]* src="([^"]+)"><\/script>/g,
          (_, address) =>
            `<script type="module">${textOf(address).replaceAll('</script', '<\\/script')}</script>`,
        )
        .replace(
          /<link rel="stylesheet"[^>]* href="([^"]+)">/g,
          (_, address) => `<style>${textOf(address)}</style>`,
        );
      this.emitFile({ type: 'asset', fileName: 'overlay.html', source });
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

/** What workers hold is bundled apart, before the page's own modules. */
const workerModules = new Set<string>();

function workerModuleNames(): Plugin {
  return {
    name: 'worker-module-names',
    generateBundle() {
      for (const id of this.getModuleIds()) workerModules.add(id);
    },
  };
}

/** Some packages have no file for their licence; what their author demands stands above their code. */
function licenceOf(folder: string): string {
  const file = readdirSync(folder).find((file) => /^(?:licen[cs]e|copying)\b/i.test(file));
  if (file) return readFileSync(join(folder, file), 'utf8');
  const { license, main } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const [head = ''] = /^(?:\/\/.*\n)+/.exec(readFileSync(join(folder, main), 'utf8')) ?? [];
  return head.includes('Copyright') ? head.replace(/^\/\/[ -]*/gm, '') : license;
}

/** The licences of all packages that are built into these files ship with them. */
function packageLicences(): Plugin {
  return {
    name: 'package-licences',
    generateBundle(_, bundle) {
      // Fonts come by style sheets, which are no modules.
      const assets = Object.values(bundle).flatMap((file) =>
        'originalFileNames' in file ? file.originalFileNames.map((name) => resolve('src', name)) : [],
      );
      const folders = [...this.getModuleIds(), ...workerModules, ...assets].flatMap(
        (id) => /^.*node_modules\/(?:@[^/]+\/)?[^/]+/.exec(id.replaceAll('\\', '/'))?.[0] ?? [],
      );
      const texts = [...new Set(folders)].toSorted().map((folder) => {
        const { name, version } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
        return `${name} ${version}\n\n${licenceOf(folder).trim()}\n`;
      });
      if (texts.length === 0) return;
      this.emitFile({
        type: 'asset',
        fileName: 'licences.txt',
        source: texts.join(`\n${'-'.repeat(80)}\n\n`),
      });
    },
  };
}

/** The licence of the data that come from others ships with them. */
function dataLicence(): Plugin {
  const name = 'fixture-data-LICENSE.txt';
  return {
    name: 'data-licence',
    writeBundle: ({ dir = '' }) => cp(join('src/page/lights/fixtures', name), join(dir, 'assets', name)),
  };
}

export default defineConfig({
  main: {
    define: { BUILT_IN: process.env['KAVORON_BUILT_IN'] ?? '{}' },
    plugins: [packageLicences()],
    // The stand-in runs the main process on the Node.js that is installed.
    build: {
      target: 'node20.19',
      // On a busy computer this check finds electron-vite's own plugins slow.
      rolldownOptions: { input: 'src/main/index.ts', checks: { bundlerTimings: false } },
    },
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
    worker: { plugins: () => [workerModuleNames()] },
    plugins: [
      blockingScripts(),
      earlyModule(),
      overlayPage(),
      dictionaries(),
      packageLicences(),
      dataLicence(),
    ],
    build: {
      outDir: 'out/renderer',
      target: CHROMIUM,
      minify: true,
      // In kilobytes. What is bigger than usual, such as 3D and live video, is fetched when somebody needs it.
      chunkSizeWarningLimit: 1500,
      rolldownOptions: { input: { page: 'src/page/index.html', splash: 'src/splash/index.html' } },
    },
  },
});
