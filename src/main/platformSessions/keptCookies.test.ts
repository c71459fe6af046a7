import { expect, test, vi } from 'vitest';
import { KeptCookies } from './keptCookies.ts';

vi.mock('../hostLog.ts');

type TestCookie = { readonly name: string; readonly value: string; readonly end?: number };

/** A browser whose cookies a crash replaces by those that had reached the disk. */
class TestBrowser {
  cookies: readonly TestCookie[] = [];
  onWrite = (_cookie: TestCookie): void => {};
  readonly kept = new KeptCookies<TestCookie>({
    read: async () => this.cookies,
    write: async (cookie) => {
      this.cookies = [...this.cookies.filter(({ name }) => name !== cookie.name), cookie];
      this.onWrite(cookie);
    },
    endOf: ({ end = -1 }) => end,
  });

  async secured(): Promise<readonly string[]> {
    await this.kept.secure();
    return this.cookies.map(({ name, value }) => `${name}=${value}`);
  }
}

async function browserWith(...cookies: readonly TestCookie[]): Promise<TestBrowser> {
  const browser = new TestBrowser();
  browser.cookies = cookies;
  await browser.kept.secure();
  return browser;
}

test.each<[string, TestCookie, TestCookie, string]>([
  [
    'the disk brings an older one',
    { name: 'a', value: 'new', end: 2 },
    { name: 'a', value: 'old', end: 1 },
    'a=new',
  ],
  [
    'the disk brings a newer one',
    { name: 'a', value: 'old', end: 1 },
    { name: 'a', value: 'new', end: 2 },
    'a=new',
  ],
  [
    'a page was given another one meanwhile',
    { name: 'a', value: 'login' },
    { name: 'a', value: 'guest' },
    'a=login',
  ],
])('after a crash the latest login holds when %s', async (_case, known, found, expected) => {
  const browser = await browserWith(known);
  browser.cookies = [found];
  expect(await browser.secured()).toContain(expected);
});

test('a crash while the cookies are put back loses none', async () => {
  const browser = await browserWith({ name: 'a', value: '1' }, { name: 'b', value: '1' });
  browser.cookies = [];
  browser.onWrite = ({ name }) => {
    if (name !== 'b') return;
    browser.onWrite = () => {};
    browser.cookies = [];
  };
  expect(await browser.secured()).toEqual(expect.arrayContaining(['a=1', 'b=1']));
});
