import type { Rectangle } from 'electron';
import type { CDPSession, Protocol } from 'puppeteer-core';

/** Sizes are those of the page: Chromium's own bars come on top. */
export async function placeWindow(page: CDPSession, area: Rectangle): Promise<void> {
  const { windowId, bounds } = await page.send('Browser.getWindowForTarget');
  const barsHeight = (bounds.height ?? 0) - (await pageHeightOf(page));
  const { x: left, y: top, width, height } = area;
  await page.send('Browser.setWindowBounds', {
    windowId,
    bounds: { left, top, width, height: height + barsHeight },
  });
}

export async function changeWindowState(
  page: CDPSession,
  windowState: Protocol.Browser.WindowState,
): Promise<void> {
  const { windowId, bounds } = await page.send('Browser.getWindowForTarget');
  // Chromium goes from one special state to another only over the normal one.
  for (const state of new Set(['normal', windowState] as const)) {
    if (state === bounds.windowState) continue;
    await page.send('Browser.setWindowBounds', { windowId, bounds: { windowState: state } });
  }
}

/** Null while the window is not in its normal state. */
export async function readWindowArea(page: CDPSession): Promise<Rectangle | null> {
  const { bounds } = await page.send('Browser.getWindowForTarget');
  const height = await pageHeightOf(page);
  const { left: x = 0, top: y = 0, width = 0, windowState } = bounds;
  return windowState === 'normal' ? { x, y, width, height } : null;
}

async function pageHeightOf(page: CDPSession): Promise<number> {
  const { cssLayoutViewport } = await page.send('Page.getLayoutMetrics');
  return cssLayoutViewport.clientHeight;
}
