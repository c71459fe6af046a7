import { EventEmitter } from 'node:events';
import type { MessageBoxOptions, MessageBoxReturnValue } from 'electron';
import { type BoxState, localDesktop } from './localDesktop.ts';
import { LocalBrowserWindow } from './localWindows.ts';

type OpenBox = { readonly options: MessageBoxOptions; readonly answer: (response: number) => void };

const shownNotices: LocalNotification[] = [];
const openBoxes = new Set<OpenBox>();

localDesktop.handle({
  'click-notice': ({ title }) => {
    const notice = shownNotices.findLast((shown) => shown.title === title);
    if (!notice) throw new Error(`No notice "${title}" was shown.`);
    notice.emit('click', {});
  },
  'answer-box': ({ button }) => {
    const box = openBoxes.values().find(({ options }) => options.buttons?.includes(button));
    if (!box) throw new Error(`No open box has the button "${button}".`);
    box.answer(box.options.buttons?.indexOf(button) ?? 0);
  },
});

export class LocalNotification extends EventEmitter {
  readonly title: string;
  readonly body: string;

  constructor({ title = '', body = '' }: { title?: string; body?: string } = {}) {
    super();
    this.title = title;
    this.body = body;
  }

  show(): void {
    shownNotices.push(this);
    const { title, body } = this;
    localDesktop.change({ notices: [...localDesktop.state.notices, { title, body }] });
    if (!localDesktop.isControlled) console.log(`[notice] ${title}\n${body}`);
    this.emit('show', {});
  }

  close(): void {
    const index = shownNotices.indexOf(this);
    if (index === -1) return;
    shownNotices.splice(index, 1);
    localDesktop.change({ notices: localDesktop.state.notices.toSpliced(index, 1) });
    this.emit('close', {});
  }
}

export const localDialog = {
  /** Without anyone to answer, the box is told on the console and cancelled. */
  showMessageBox(
    windowOrOptions: LocalBrowserWindow | MessageBoxOptions,
    optionsOfWindow?: MessageBoxOptions,
  ): Promise<MessageBoxReturnValue> {
    const window = windowOrOptions instanceof LocalBrowserWindow ? windowOrOptions : null;
    const options =
      windowOrOptions instanceof LocalBrowserWindow ? optionsOfWindow : windowOrOptions;
    if (!options) throw new TypeError('The options of the message box are missing.');
    const { promise, resolve } = Promise.withResolvers<MessageBoxReturnValue>();
    const { message, detail = '', buttons = ['OK'] } = options;
    const index = localDesktop.state.boxes.length;
    const showState = (answer: string | null) => {
      const boxes: BoxState[] = [...localDesktop.state.boxes];
      boxes[index] = { message, detail, buttons, answer };
      localDesktop.change({ boxes });
    };
    const box: OpenBox = {
      options: { ...options, buttons },
      answer: (response) => {
        openBoxes.delete(box);
        showState(buttons[response] ?? '');
        resolve({ response, checkboxChecked: false });
      },
    };
    openBoxes.add(box);
    // Nobody answers it any more.
    window?.once('closed', () => openBoxes.delete(box));
    showState(null);
    if (!localDesktop.isControlled) {
      const cancelId = options.cancelId ?? 0;
      console.log(`[box] ${message}\n${detail}\n→ ${buttons[cancelId]}`);
      box.answer(cancelId);
    }
    return promise;
  },
};

export const localShell = {
  async openExternal(address: string): Promise<void> {
    localDesktop.change({ openedAddresses: [...localDesktop.state.openedAddresses, address] });
    if (!localDesktop.isControlled) console.log(`[browser] ${address}`);
  },
};
