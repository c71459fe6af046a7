import { expect, test, vi } from 'vitest';
import { processesOfListing } from './processListing.ts';

vi.mock('../hostLog.ts');

test('a listing gives the id and the whole command line', () => {
  const listing = '    7 /opt/a b --c\r\n4312 "C:\\x y\\chrome.exe" --d\r\n0 \r\n';
  expect(processesOfListing(listing)).toEqual([
    { processId: 7, commandLine: '/opt/a b --c' },
    { processId: 4312, commandLine: '"C:\\x y\\chrome.exe" --d' },
  ]);
});
