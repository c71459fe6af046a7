// node src/renderer/assets/fonts/buildFontSlices.ts
// Run it after an upgrade of the typeface's package, and commit what it writes.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import {
  FONT_LICENSE_COPY_FILES,
  SCREEN_CODE_TYPEFACE_FAMILY_STACK,
  SCREEN_TYPEFACE_FAMILY_NAME,
  SCREEN_TYPEFACE_FAMILY_STACK,
} from '#screenParts/screenTypeface.ts';

const PACKAGE = '@fontsource/noto-sans-jp';
const ROOT = resolve(import.meta.dirname, '../../../..');

/** The package has one file for each weight. These three serve every weight of the screens. */
const WEIGHTS = [
  { file: 400, range: '100 499' },
  { file: 500, range: '500 599' },
  { file: 600, range: '600 900' },
] as const;

/**
 * Declares the typeface's slices by Unicode range in one style sheet, with the families of the
 * theme, and copies its licence to where the application carries it.
 */
export function buildFontSlices(): void {
  const styleSheet = [
    '/* biome-ignore-all format: written by buildFontSlices.ts */',
    '@theme {',
    `  --font-sans: ${SCREEN_TYPEFACE_FAMILY_STACK.join(', ')};`,
    `  --font-mono: ${SCREEN_CODE_TYPEFACE_FAMILY_STACK.join(', ')};`,
    '}',
    ...WEIGHTS.flatMap((weight) =>
      // A later slice wins where ranges overlap, so the package's order stays.
      Object.entries(sliceRanges()).map(([name, range]) => fontFaceOf(name, range, weight)),
    ),
    '',
  ].join('\n');
  writeFileSync(resolve(import.meta.dirname, 'selvioNotoSansJp.css'), styleSheet);

  const licence = readFileSync(packageFile('LICENSE'));
  for (const file of FONT_LICENSE_COPY_FILES) {
    mkdirSync(dirname(resolve(ROOT, file)), { recursive: true });
    writeFileSync(resolve(ROOT, file), licence);
  }
}

function fontFaceOf(name: string, range: string, weight: (typeof WEIGHTS)[number]): string {
  const file = `${PACKAGE}/files/noto-sans-jp-${name}-${weight.file}-normal.woff2`;
  return (
    `@font-face{font-family:"${SCREEN_TYPEFACE_FAMILY_NAME}";font-style:normal;` +
    `font-weight:${weight.range};font-display:swap;` +
    `src:url("${file}") format("woff2");unicode-range:${range}}`
  );
}

/** From the name of a slice, as its files carry it, to its Unicode ranges. */
function sliceRanges(): Record<string, string> {
  const ranges: Record<string, string> = JSON.parse(
    readFileSync(packageFile('unicode.json'), 'utf8'),
  );
  return Object.fromEntries(
    Object.entries(ranges).map(([name, range]) => [name.replace(/[[\]]/g, ''), range]),
  );
}

function packageFile(name: string): string {
  return resolve(ROOT, 'node_modules', PACKAGE, name);
}

if (import.meta.main) buildFontSlices();
