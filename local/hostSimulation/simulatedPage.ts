import { EventEmitter } from 'node:events';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { type HostAsking, hostWorld } from './hostWorld.ts';

const { executorWindow, typedValues } = BRIDGE_MEMBERS;

export type HostListener = (event: object, ...values: unknown[]) => unknown;

/** One of Selvio's two pages, as far as the host process knows it. */
export class SimulatedPage extends EventEmitter {
  role: 'main' | 'executor' = 'main';
  isLoaded = false;
  /** Null while the page works. */
  hangsSince: number | null = null;
  readonly #world = hostWorld();
  readonly #listenerByChannel: ReadonlyMap<string, HostListener>;
  #address = '';
  #loadingCount = 0;
  #isAskedToStop = false;
  #isDestroyed = false;

  constructor(listenerByChannel: ReadonlyMap<string, HostListener>) {
    super();
    this.#listenerByChannel = listenerByChannel;
  }

  load(address: string): Promise<void> {
    this.#address = address;
    this.role = address.includes('executor') ? 'executor' : 'main';
    const { promise, resolve, reject } = Promise.withResolvers<void>();
    this.#runAfter(this.#world.random.between(100, 3000), () => {
      if (this.#world.arePagesUnloadable) {
        reject(new Error('ERR_FAILED'));
        return;
      }
      this.begin();
      resolve();
    });
    return promise;
  }

  /** Also when the page loads itself anew. */
  begin(): void {
    this.emit('did-navigate');
    this.isLoaded = true;
    this.#loadingCount += 1;
    if (this.role === 'main') {
      this.#world.receiveMainPage(this.ask);
      void this.ask(typedValues.reportReceiverPlaced);
    } else void this.ask(executorWindow.reportReceiversPlaced);
  }

  crash(): void {
    this.isLoaded = false;
    this.emit('render-process-gone', {}, { reason: 'crashed' });
  }

  hang(now: number): void {
    this.hangsSince ??= now;
  }

  destroy(): void {
    const isWorking = this.isLoaded && this.hangsSince === null;
    if (this.role === 'executor' && isWorking && !this.#isAskedToStop) {
      this.#world.receiveExecutorCutOff();
    }
    this.isLoaded = false;
    this.#isDestroyed = true;
  }

  isDestroyed = (): boolean => this.#isDestroyed;

  setWindowOpenHandler(): void {}

  readonly mainFrame = {
    executeJavaScript: (): Promise<null> =>
      this.hangsSince === null ? Promise.resolve(null) : new Promise(() => {}),
  };

  /** What the host process tells the page. */
  send(channel: string, requestId: unknown): void {
    if (!this.isLoaded || this.hangsSince !== null) return;
    const { random } = this.#world;
    if (channel === executorWindow.onStopRequest.channel) {
      this.#isAskedToStop = true;
      const milliseconds = random.between(0, random.pick([1000, 60_000, 200_000]));
      this.#runAfter(milliseconds, () => this.ask(executorWindow.reportStopped, requestId));
    }
    if (channel === typedValues.onSavingRequest.channel) {
      const isAllSaved = random.happens(0.8);
      this.#runAfter(random.between(0, 6000), () =>
        this.ask(typedValues.reportSaved, requestId, isAllSaved),
      );
    }
  }

  ask: HostAsking = async ({ channel }, ...values) => {
    if (!this.isLoaded || this.hangsSince !== null) return null;
    const loading = this.#loadingCount;
    const event = { sender: this, senderFrame: { url: this.#address, parent: null } };
    const answer = await this.#listenerByChannel.get(channel)?.(event, ...values);
    return this.isLoaded && loading === this.#loadingCount ? answer : null;
  };

  #runAfter(milliseconds: number, run: () => void): void {
    this.#world.runInHost(milliseconds, () => {
      if (!this.#isDestroyed) run();
    });
  }
}
