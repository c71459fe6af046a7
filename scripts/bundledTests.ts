import { globSync, readFileSync } from 'node:fs';
import { dirname, join, posix, resolve } from 'node:path';
import { build, type Rolldown } from 'vite';
import type { Plugin } from 'vitest/config';

type Piece = {
  readonly code: string;
  readonly map: Rolldown.SourceMap | { readonly mappings: '' } | null;
};

const PLACE = '/@bundled-tests/';
const root = resolve(import.meta.dirname, '..');

/**
 * With `BUNDLED_TESTS` in the environment all tests share one bundle of their sources. That takes a
 * while, and pays where many pages would each load more than a thousand modules.
 */
export function bundledTests(pattern: string): Plugin {
  const files = process.env.BUNDLED_TESTS ? globSync(pattern, { cwd: root }) : [];
  // What `vi.mock` replaces has to be a module of its own.
  const bundledFiles = files.filter(
    (file) => !/vi\.(do)?mock\(/i.test(readFileSync(join(root, file), 'utf8')),
  );
  const tests = new Map(bundledFiles.map((file) => [join(root, file), file.replaceAll('\\', '/')]));
  let pieces: Promise<ReadonlyMap<string, Piece>> | null = null;
  return {
    name: 'bundled-tests',
    enforce: 'pre',
    resolveId(name, importer) {
      if (name.startsWith(PLACE)) return name;
      if (!importer?.startsWith(PLACE)) return null;
      return name.startsWith('.')
        ? posix.join(importer, '..', name)
        : this.resolve(name, join(root, 'package.json'));
    },
    async load(id) {
      const [path = ''] = id.split('?');
      const test = tests.get(resolve(path));
      if (test) return `import ${JSON.stringify(`${PLACE}${test}.js`)};`;
      if (!path.startsWith(PLACE)) return null;
      pieces ??= bundle([...tests.values()]);
      return (await pieces).get(path.slice(PLACE.length)) ?? null;
    },
  };
}

/** Packages and styles stay outside, so that the tests have the same ones as what runs them. */
async function bundle(tests: readonly string[]): Promise<ReadonlyMap<string, Piece>> {
  const result = await build({
    root,
    base: PLACE,
    configFile: false,
    mode: 'test',
    logLevel: 'error',
    oxc: { jsx: { runtime: 'automatic', development: false } },
    build: {
      write: false,
      minify: false,
      target: 'esnext',
      sourcemap: true,
      modulePreload: false,
      copyPublicDir: false,
      rolldownOptions: {
        input: Object.fromEntries(tests.map((file) => [file, file])),
        external: (name, _importer, isResolved) =>
          !isResolved && /^[^./#]|\.css$/.test(name) && !tests.includes(name),
        output: {
          entryFileNames: '[name].js',
          sourcemapPathTransform: (source, map) => resolve(dirname(map), source),
          // A module runs when a test first imports it, as it would by itself.
          strictExecutionOrder: true,
          codeSplitting: { groups: [{ name: 'sources', test: (id) => !/\.test\.tsx$/.test(id) }] },
        },
      },
    },
  });
  const outputs = [result].flat().flatMap((part) => ('output' in part ? part.output : []));
  return new Map(outputs.map((file) => [file.fileName, pieceOf(file)]));
}

function pieceOf(file: Rolldown.OutputChunk | Rolldown.OutputAsset): Piece {
  if (file.type === 'asset') return { code: String(file.source), map: null };
  // A failure names its line in the test. The map of all sources would cost each page megabytes.
  return { code: file.code, map: file.isEntry ? file.map : { mappings: '' } };
}
