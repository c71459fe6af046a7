import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { PROJECT_FOLDER } from '#local/electron/localPaths.ts';
import { UNFRAMED_POLICY } from '#main/windows/applicationPagePolicy.ts';
import { WEB_SCREEN_BASE_PATH } from '#screens/frame/webScreen/webScreenBuild.ts';
import { CONTACT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { notAccepted, type RouteAnswer } from './routeAnswer.ts';

const FOLDER = join(PROJECT_FOLDER, 'dist/web');

const CONTACT_SCREEN = { location: `${WEB_SCREEN_BASE_PATH}${CONTACT_SCREEN_PATH_IN_FRAME}` };

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  css: 'text/css',
  js: 'text/javascript',
  svg: 'image/svg+xml',
  woff2: 'font/woff2',
};

/** The built screens, for any browser. Null for a path outside of them. */
export function webPageAnswerOf(pathname: string): RouteAnswer | null {
  // The web site's own page of the same purpose.
  if (pathname === '/contact/') return { httpStatus: 302, body: '', headers: CONTACT_SCREEN };
  if (!`${pathname}/`.startsWith(`${WEB_SCREEN_BASE_PATH}/`)) return null;
  const [, fileName = '', extension = ''] = /\/assets\/([\w-][\w.-]*\.(\w+))$/.exec(pathname) ?? [];
  // Every screen has a path of its own there, and one page for all of them.
  const path = join(FOLDER, fileName ? join('assets', fileName) : 'index.html');
  if (!existsSync(path)) return notAccepted(404, 'E-SERVER-404').answer;
  const contentType = fileName ? CONTENT_TYPES[extension] : 'text/html';
  const file = readFileSync(path);
  return {
    httpStatus: 200,
    // Marketplaces on this machine show their photos without https.
    body: fileName ? file : `${file}`.replace('img-src', 'img-src http:'),
    headers: {
      'content-type': `${contentType ?? 'application/octet-stream'}`,
      // A file's name tells its content, so it never changes. The page, which names the files, does.
      'cache-control': fileName ? 'max-age=31536000, immutable' : 'no-cache',
      'content-security-policy': UNFRAMED_POLICY,
    },
  };
}
