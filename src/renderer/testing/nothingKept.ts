import { beforeEach } from 'vitest';

// The files before it have run in the same browser.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});
