import '#renderer/styles/application.css';
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { onTestFinished } from 'vitest';
import { keepFocusOverDisabling } from '#screens/kit/basics/disabledFocus.ts';
import { keepFocusOverRemoval } from '#screens/kit/basics/removedFocus.ts';
import { countTapsAsClicks } from '#screens/kit/basics/tapCounts.ts';
import { declineAllConfirmations } from '#screens/kit/confirmDialog/confirmDialog.ts';

keepFocusOverDisabling();
keepFocusOverRemoval();
countTapsAsClicks();

/** Draws elements for one test, in the looks of the application. Gives a function that draws anew. */
export function draw(element: ReactNode): (element: ReactNode) => void {
  document.documentElement.lang = 'ja';
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  const drawAnew = (next: ReactNode) =>
    flushSync(() => root.render(<MemoryRouter>{next}</MemoryRouter>));
  drawAnew(element);
  onTestFinished(() => {
    // A question that stays open would hold up those of the next test.
    declineAllConfirmations();
    root.unmount();
    place.remove();
  });
  return drawAnew;
}
