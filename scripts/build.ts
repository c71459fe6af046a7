// Builds the page, and the host process once for Electron and once for the installed Chromium.
import { dirname, join, resolve } from 'node:path';
import { build, type HtmlTagDescriptor, type InlineConfig } from 'vite';
import { pageContentPolicyOf } from '#main/windows/applicationPagePolicy.ts';
import {
  WEB_SCREEN_BASE_PATH,
  WEB_SCREEN_DEFINED_ENVIRONMENT_NAMES,
  WEB_SCREEN_ENTRANCE_FILE,
} from '#screens/frame/webScreen/webScreenBuild.ts';
import packageSettings from '../package.json' with { type: 'json' };

const root = resolve(import.meta.dirname, '..');

type Part = {
  readonly folder: string;
  readonly entries: Readonly<Record<string, string>>;
  readonly format: 'es' | 'cjs';
  /** The file that stands in for Electron's module; none keeps the module itself. */
  readonly electron: string | null;
};

const PRELOAD_ENTRY = { preload: 'src/main/preload.ts' };

const HOST_PARTS: readonly Part[] = [
  { folder: 'host', format: 'es', electron: null, entries: { main: 'src/main/main.ts' } },
  { folder: 'host', format: 'cjs', electron: null, entries: PRELOAD_ENTRY },
  {
    folder: 'local',
    format: 'es',
    electron: 'local/electron/index.ts',
    entries: { main: 'src/main/main.ts', startLocally: 'local/startLocally.ts' },
  },
  {
    folder: 'local',
    format: 'cjs',
    electron: 'local/electron/localPreload.ts',
    entries: PRELOAD_ENTRY,
  },
];

const { SELVIO_UPDATE_URL } = process.env;
if (SELVIO_UPDATE_URL && !SELVIO_UPDATE_URL.startsWith('https://')) {
  throw new Error(
    'SELVIO_UPDATE_URL has to begin with https://, or others could serve the updates.',
  );
}

const WEB_SCREEN_ENVIRONMENT = {
  NODE_ENV: 'production',
  SELVIO_WEB_SCREEN_VERSION: packageSettings.version,
};

const CONTENT_POLICY_TAG: HtmlTagDescriptor = {
  tag: 'meta',
  attrs: {
    'http-equiv': 'Content-Security-Policy',
    content: pageContentPolicyOf({ apiBaseUrl: null, configuredOrigins: [] }),
  },
  injectTo: 'head-prepend',
};

await Promise.all([
  build({
    root: join(root, 'src/renderer'),
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'warn',
    // The windows read their files from the disk, so a large one costs no waiting.
    build: { license: { fileName: 'licenses.md' }, chunkSizeWarningLimit: 1000 },
  }),
  // The main window's screens as pages of the Selvio server, which has them below this path.
  build({
    root: join(root, dirname(WEB_SCREEN_ENTRANCE_FILE)),
    base: `${WEB_SCREEN_BASE_PATH}/`,
    define: Object.fromEntries(
      WEB_SCREEN_DEFINED_ENVIRONMENT_NAMES.map((name) => [
        `process.env.${name}`,
        JSON.stringify(WEB_SCREEN_ENVIRONMENT[name]),
      ]),
    ),
    configFile: join(root, 'vite.config.ts'),
    logLevel: 'warn',
    build: { outDir: join(root, 'dist/web') },
    plugins: [{ name: 'content-policy', transformIndexHtml: () => [CONTENT_POLICY_TAG] }],
  }),
  ...HOST_PARTS.map((part) => build(configOf(part))),
]);

function configOf({ folder, entries, format, electron }: Part): InlineConfig {
  return {
    root,
    configFile: false,
    logLevel: 'warn',
    resolve: { alias: electron ? { electron: join(root, electron) } : {} },
    ssr: { noExternal: true },
    build: {
      ssr: true,
      target: 'node24',
      outDir: join('dist', folder),
      emptyOutDir: false,
      license: entries === PRELOAD_ENTRY ? false : { fileName: 'licenses.md' },
      minify: false,
      sourcemap: true,
      rolldownOptions: {
        input: entries,
        external: electron ? [] : ['electron'],
        output: {
          format,
          entryFileNames: format === 'cjs' ? '[name].cjs' : '[name].js',
          // Beside the entries: the code finds its neighbours by its own folder.
          chunkFileNames: 'shared-[name].js',
        },
      },
    },
  };
}
