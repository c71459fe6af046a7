import { contextBridge, ipcRenderer } from '../localPreload.ts';

contextBridge.exposeInMainWorld('shopBridge', {
  argument: process.argv.at(-1),
  system: `${process.platform} ${process.getSystemVersion()}`,
  ask: (channel: string, ...values: unknown[]) => ipcRenderer.invoke(channel, ...values),
  tell: (channel: string, ...values: unknown[]) => ipcRenderer.send(channel, ...values),
  hear: (channel: string, listener: (...values: unknown[]) => void) => {
    const hear = (_event: unknown, ...values: unknown[]) => listener(...values);
    ipcRenderer.on(channel, hear);
    return () => {
      ipcRenderer.removeListener(channel, hear);
    };
  },
});
