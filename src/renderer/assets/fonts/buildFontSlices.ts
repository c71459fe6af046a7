// npx node src/renderer/assets/fonts/buildFontSlices.ts
// Run it after an upgrade of the typeface's package, and commit what it writes.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import {
  FONT_LICENSE_COPY_FILES,
  SCREEN_CODE_TYPEFACE_FAMILY_STACK,
  SCREEN_TYPEFACE_FAMILY_NAME,
  SCREEN_TYPEFACE_FAMILY_STACK,
} from '#screens/catalogue/screenTypeface.ts';

const PACKAGE = '@fontsource-variable/noto-sans-jp';
const ROOT = resolve(import.meta.dirname, '../../../..');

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
    // A later slice wins where ranges overlap, so the package's order stays.
    ...Object.entries(sliceRanges()).map(([name, range]) => fontFaceOf(name, range)),
    '',
  ].join('\n');
  writeFileSync(resolve(import.meta.dirname, 'selvioNotoSansJp.css'), styleSheet);

  const licence = readFileSync(packageFile('LICENSE'));
  for (const file of FONT_LICENSE_COPY_FILES) {
    mkdirSync(dirname(resolve(ROOT, file)), { recursive: true });
    writeFileSync(resolve(ROOT, file), licence);
  }
}

function fontFaceOf(name: string, range: string): string {
  const file = `${PACKAGE}/files/noto-sans-jp-${name}-wght-normal.woff2`;
  return (
    `@font-face{font-family:"${SCREEN_TYPEFACE_FAMILY_NAME}";font-style:normal;` +
    'font-weight:100 900;font-display:swap;' +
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
