import '#renderer/styles/application.css';
import { createRoot } from 'react-dom/client';
import { HashRouter, Navigate, Route, Routes } from 'react-router';
import { preloadScreenTypeface } from '#renderer/assets/fonts/preloadScreenTypeface.ts';
import { keepFocusOverDisabling } from '#screens/kit/basics/disabledFocus.ts';
import { keepFocusOverRemoval } from '#screens/kit/basics/removedFocus.ts';
import { countTapsAsClicks } from '#screens/kit/basics/tapCounts.ts';
import { SCREEN_SAMPLE_ROOT_PATH } from '#screens/kit/samples/screenSamples.ts';
import { ScreenSamplePages } from './ScreenSamplePages.tsx';

// The samples in a browser of their own, without the main window around them.
preloadScreenTypeface();
keepFocusOverDisabling();
keepFocusOverRemoval();
countTapsAsClicks();
const place = document.getElementById('samples');
if (place) {
  createRoot(place).render(
    <HashRouter>
      <Routes>
        <Route path={`${SCREEN_SAMPLE_ROOT_PATH}/*`} element={<ScreenSamplePages />} />
        <Route path="*" element={<Navigate to={SCREEN_SAMPLE_ROOT_PATH} replace />} />
      </Routes>
    </HashRouter>,
  );
}
