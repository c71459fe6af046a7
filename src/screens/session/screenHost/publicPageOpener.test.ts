import { expect, test } from 'vitest';
import type { HostAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { createPublicPageOpener } from './publicPageOpener.ts';

const refusing = (error: string) => async (): Promise<HostAnswer> => ({ ok: false, error });

test.each([
  ['the host process refuses', refusing('host_not_allowed'), 'host_not_allowed'],
  ['the host process is gone', () => Promise.reject(new Error('closed')), 'OPENER_THREW'],
  ['the window has no opener', undefined, 'OPENER_ABSENT'],
])('a page that does not open is told and reported: %s', async (_, openExternal, refusalCode) => {
  const reports: unknown[] = [];
  const opener = createPublicPageOpener({ openExternal }, (report) => reports.push(report));
  const notice = await new Promise((tell) =>
    opener.openPublicPage('https://shop.example:8443/trades/12?buyer=3', tell),
  );
  expect(notice).toMatchObject({ errorNumber: 'E-SCREEN-704' });
  expect(reports).toEqual([
    {
      operationName: 'open_public_page',
      description: `外の頁を開けなかった（断りの印 ${refusalCode}）`,
      details: { refusalCode, urlHost: 'shop.example:8443' },
    },
  ]);
});
