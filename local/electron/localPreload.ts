import type { IpcRendererEvent } from 'electron';
import { clonedTextOf, valueOfClonedText } from './clonedText.ts';
import { joinWorlds } from './worldBridge.ts';

/** A call or a report of a page. */
export type PageMessage = {
  /** Null when no answer is awaited. */
  readonly callId: string | null;
  readonly address: string;
  readonly channel: string;
  readonly values: readonly unknown[];
};

export type HostMessage =
  | { readonly kind: 'notice'; readonly channel: string; readonly values: readonly unknown[] }
  | { readonly kind: 'answer'; readonly callId: string; readonly value: unknown }
  | { readonly kind: 'failure'; readonly callId: string; readonly message: string };

/** What `pagePreload.ts` lays around the preload script. */
declare const worldBridgeName: string;
declare const tellHost: (text: string) => void;

type Listener = (event: IpcRendererEvent, ...values: unknown[]) => void;

const listenersByChannel = new Map<string, Set<Listener>>();
const awaited = new Map<string, PromiseWithResolvers<unknown>>();

export const ipcRenderer = {
  async invoke(channel: string, ...values: unknown[]): Promise<unknown> {
    const callId = crypto.randomUUID();
    const answer = Promise.withResolvers<unknown>();
    tell({ callId, address: location.href, channel, values });
    awaited.set(callId, answer);
    return answer.promise;
  },
  send(channel: string, ...values: unknown[]): void {
    tell({ callId: null, address: location.href, channel, values });
  },
  on(channel: string, listener: Listener) {
    const listeners = listenersByChannel.get(channel) ?? new Set();
    listenersByChannel.set(channel, listeners.add(listener));
    return ipcRenderer;
  },
  removeListener(channel: string, listener: Listener) {
    listenersByChannel.get(channel)?.delete(listener);
    return ipcRenderer;
  },
};

const { expose } = joinWorlds(worldBridgeName, 'preload');

export const contextBridge = { exposeInMainWorld: expose };

Object.assign(globalThis, {
  receiveFromHost: (text: string) => receive(valueOfClonedText(text) as HostMessage), // sent by our own host
});

function tell(message: PageMessage): void {
  tellHost(clonedTextOf(message));
}

function receive(message: HostMessage): void {
  if (message.kind === 'notice') {
    const event = { sender: ipcRenderer, ports: [] } as unknown as IpcRendererEvent; // what a listener may use of it
    for (const listener of [...(listenersByChannel.get(message.channel) ?? [])]) {
      listener(event, ...message.values);
    }
    return;
  }
  const answer = awaited.get(message.callId);
  awaited.delete(message.callId);
  if (message.kind === 'answer') answer?.resolve(message.value);
  else answer?.reject(new Error(message.message));
}
