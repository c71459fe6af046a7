import { WINDOW_BRIDGE_GLOBAL_NAME } from '#shared/windowBridge/windowBridge.ts';
import { keepFocusOverDisabling } from '../../screens/kit/basics/disabledFocus.ts';
import { keepFocusOverRemoval } from '../../screens/kit/basics/removedFocus.ts';
import { countTapsAsClicks } from '../../screens/kit/basics/tapCounts.ts';
import { preloadScreenTypeface } from '../assets/fonts/preloadScreenTypeface.ts';
import { browserBridgeOf } from './browserBridge.ts';

// The screens of the main window as pages of the server, for any browser.

preloadScreenTypeface();
keepFocusOverDisabling();
keepFocusOverRemoval();
countTapsAsClicks();
const version = process.env.SELVIO_WEB_SCREEN_VERSION ?? '';
Object.assign(globalThis, {
  [WINDOW_BRIDGE_GLOBAL_NAME]: browserBridgeOf(location.origin, version),
});
// Loaded only once the bridge is in its place.
const { renderWebScreen } = await import('./renderWebScreen.tsx');
await renderWebScreen();
