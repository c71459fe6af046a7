import { EventEmitter } from 'node:events';
import type { Display, Rectangle } from 'electron';

const AREA: Rectangle = { x: 0, y: 0, width: 1920, height: 1080 };

/** The one display that Chromium is told to have. */
const DISPLAY = {
  id: 1,
  bounds: AREA,
  workArea: AREA,
  size: { width: AREA.width, height: AREA.height },
  workAreaSize: { width: AREA.width, height: AREA.height },
  scaleFactor: 1,
} as Display; // the rest tells of colours and touch

class LocalScreen extends EventEmitter {
  getAllDisplays(): Display[] {
    return [DISPLAY];
  }

  getDisplayMatching(_area: Rectangle): Display {
    return DISPLAY;
  }
}

export const localScreen = new LocalScreen();
