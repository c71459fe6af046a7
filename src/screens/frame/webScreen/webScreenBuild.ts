/** The path below which the server has the screens as web pages. */
export const WEB_SCREEN_BASE_PATH = '/web';

// The web pages are a build of their own, with an entrance of their own.
export const WEB_SCREEN_ENTRANCE_FILE = 'src/renderer/webScreen/webScreenEntrance.tsx';
export const WEB_SCREEN_DEFINED_ENVIRONMENT_NAMES = [
  'NODE_ENV',
  'SELVIO_WEB_SCREEN_VERSION',
] as const;
