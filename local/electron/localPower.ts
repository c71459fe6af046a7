import { EventEmitter } from 'node:events';
import { localDesktop } from './localDesktop.ts';

const blockKindById = new Map<number, string>();
let blockCount = 0;

export const localPowerSaveBlocker = {
  start(kind: 'prevent-app-suspension' | 'prevent-display-sleep'): number {
    blockKindById.set(++blockCount, kind);
    showBlocks();
    return blockCount;
  },
  stop(id: number): boolean {
    const wasRunning = blockKindById.delete(id);
    showBlocks();
    return wasRunning;
  },
};

export const localPowerMonitor = new EventEmitter();

function showBlocks(): void {
  localDesktop.change({ powerSaveBlocks: [...blockKindById.values()] });
}
