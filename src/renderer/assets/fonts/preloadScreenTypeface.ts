import {
  type PRELOADED_FONT_SLICE_NAMES,
  SCREEN_TYPEFACE_FAMILY_NAME,
} from '#screens/catalogue/screenTypeface.ts';

type PreloadedSliceName = (typeof PRELOADED_FONT_SLICE_NAMES)[number];

/**
 * The typeface comes in many small files. These characters, one for each file, name those that are
 * loaded early: `core` has kana, Latin letters and digits, `ui` the most frequent kanji.
 */
export const PRELOADED_SLICE_CHARACTERS: Readonly<Record<PreloadedSliceName, string>> = {
  core: 'Aあ',
  ui: '日一名以商々世',
};

/** Loads what nearly every text needs while the first screen is still being made. */
export function preloadScreenTypeface(): void {
  document.fonts
    .load(
      `1em "${SCREEN_TYPEFACE_FAMILY_NAME}"`,
      Object.values(PRELOADED_SLICE_CHARACTERS).join(''),
    )
    // A failure leaves the text in the next family, as it does for every other slice.
    .catch(() => {});
}
