import { EventEmitter } from 'node:events';
import type { IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import { valueOfClonedText } from './clonedText.ts';
import type { HostMessage, PageMessage } from './localPreload.ts';

type Answering = (event: IpcMainInvokeEvent, ...values: unknown[]) => unknown;

/** The page that a message came from, and the road back to it. */
type MessageSource = {
  readonly sender: unknown;
  readonly addressForHost: (address: string) => string;
  readonly reply: (message: HostMessage) => void;
};

class LocalIpcMain extends EventEmitter {
  readonly #answeringByChannel = new Map<string, Answering>();

  handle(channel: string, answering: Answering): void {
    if (this.#answeringByChannel.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.#answeringByChannel.set(channel, answering);
  }

  removeHandler(channel: string): void {
    this.#answeringByChannel.delete(channel);
  }

  async answer(channel: string, event: unknown, values: readonly unknown[]): Promise<unknown> {
    const answering = this.#answeringByChannel.get(channel);
    if (!answering) throw new Error(`No handler registered for '${channel}'`);
    return answering(event as IpcMainInvokeEvent, ...values); // carries what Electron documents for it
  }
}

export const localIpcMain = new LocalIpcMain();

export async function receivePageMessage(text: string, source: MessageSource): Promise<void> {
  const { callId, address, channel, values } = valueOfClonedText(text) as PageMessage; // from our preload script
  const event = {
    sender: source.sender,
    senderFrame: { url: source.addressForHost(address), parent: null },
    reply: (replyChannel: string, ...replyValues: unknown[]) =>
      source.reply({ kind: 'notice', channel: replyChannel, values: replyValues }),
  };
  if (callId === null) {
    localIpcMain.emit(channel, event as unknown as IpcMainEvent, ...values); // see `answer`
    return;
  }
  try {
    const value = await localIpcMain.answer(channel, event, values);
    source.reply({ kind: 'answer', callId, value });
  } catch (failure) {
    const message = `Error invoking remote method '${channel}': ${failure}`;
    source.reply({ kind: 'failure', callId, message });
  }
}
