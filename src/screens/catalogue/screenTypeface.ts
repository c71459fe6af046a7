export const SCREEN_TYPEFACE_FAMILY_NAME = 'Selvio Noto Sans JP';

/** The families of the screens' text, in order of preference. */
export const SCREEN_TYPEFACE_FAMILY_STACK = [
  `"${SCREEN_TYPEFACE_FAMILY_NAME}"`,
  'ui-sans-serif',
  'system-ui',
  '-apple-system',
  '"Segoe UI"',
  '"Hiragino Sans"',
  '"Yu Gothic UI"',
  'Meiryo',
  'sans-serif',
] as const;

/** For code and other fixed-width text. Its Japanese characters come from the screens' typeface. */
export const SCREEN_CODE_TYPEFACE_FAMILY_STACK = [
  'ui-monospace',
  'SFMono-Regular',
  'Menlo',
  'Monaco',
  'Consolas',
  '"Liberation Mono"',
  '"Courier New"',
  ...SCREEN_TYPEFACE_FAMILY_STACK,
] as const;

/** Loaded with the page, before any text needs them. */
export const PRELOADED_FONT_SLICE_NAMES = ['core', 'ui'] as const;
/** For all preloaded slices together. */
export const PRELOADED_FONT_SLICES_BYTE_SIZE_LIMIT = 400_000;

/** The typeface's licence as the packaged application carries it. */
export const DISTRIBUTED_FONT_LICENSE_FILE = 'assets/licenses/NotoSansJP-OFL.txt';
/** Where `buildFontSlices` writes the licence, the same text each time. */
export const FONT_LICENSE_COPY_FILES = [
  'src/renderer/assets/fonts/OFL.txt',
  DISTRIBUTED_FONT_LICENSE_FILE,
] as const;
