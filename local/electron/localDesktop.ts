/** What the application shows and asks outside its windows, as far as a test wants to know. */
export type LocalDesktopState = {
  /** Whether the application has started. */
  readonly isReady: boolean;
  readonly applicationMenu: readonly MenuItemState[];
  readonly tray: { readonly toolTip: string; readonly menu: readonly MenuItemState[] } | null;
  /** The oldest first. Those that Selvio has closed are gone. */
  readonly notices: readonly { readonly title: string; readonly body: string }[];
  readonly boxes: readonly BoxState[];
  /** Opened in the system's browser. */
  readonly openedAddresses: readonly string[];
  /** The kinds of the blocks in force. */
  readonly powerSaveBlocks: readonly string[];
  readonly opensAtLogin: boolean;
};

export type MenuItemState = {
  readonly label: string;
  readonly submenu: readonly MenuItemState[];
};

export type BoxState = {
  readonly message: string;
  readonly detail: string;
  readonly buttons: readonly string[];
  /** Null while the box is open. */
  readonly answer: string | null;
};

/** What a seller or the system does on the desktop. */
export type LocalDesktopCommand =
  | { readonly kind: 'click-application-menu' | 'click-tray-menu'; readonly label: string }
  | { readonly kind: 'click-notice'; readonly title: string }
  | { readonly kind: 'answer-box'; readonly button: string }
  | { readonly kind: 'click-tray' | 'close-window' | 'activate' | 'quit' }
  /** Ends the application at once, without asking it. */
  | { readonly kind: 'exit' }
  | { readonly kind: 'end-session'; readonly system: 'windows' | 'other' };

export type DesktopMessage =
  | { readonly kind: 'state'; readonly state: LocalDesktopState }
  | {
      readonly kind: 'done';
      readonly commandId: number;
      readonly failureText: string | null;
      /** Of the host process, since its start. */
      readonly processorMilliseconds: number;
    };

export type DesktopCommandMessage = {
  readonly commandId: number;
  readonly command: LocalDesktopCommand;
};

type Handlers = {
  [Kind in LocalDesktopCommand['kind']]?: (
    command: Extract<LocalDesktopCommand, { readonly kind: Kind }>,
  ) => void;
};

/**
 * Stands for the system's desktop. With `SELVIO_DESKTOP_CONTROL` the process that started this one
 * hears of every change and acts as the seller.
 */
class LocalDesktop {
  readonly isControlled = Boolean(process.env.SELVIO_DESKTOP_CONTROL && process.send);
  #state: LocalDesktopState = {
    isReady: false,
    applicationMenu: [],
    tray: null,
    notices: [],
    boxes: [],
    openedAddresses: [],
    powerSaveBlocks: [],
    opensAtLogin: false,
  };
  readonly #handlers: Handlers = {};

  constructor() {
    if (!this.isControlled) return;
    process.on('message', (message) => {
      if (isCommandMessage(message)) this.#receive(message);
    });
    // Nobody is left to use the application.
    process.once('disconnect', () => process.exit(1));
  }

  get state(): LocalDesktopState {
    return this.#state;
  }

  change(changed: Partial<LocalDesktopState>): void {
    this.#state = { ...this.#state, ...changed };
    if (this.isControlled) tellController({ kind: 'state', state: this.#state });
  }

  /** A handler throws when there is nothing to act on. */
  handle(handlers: Handlers): void {
    Object.assign(this.#handlers, handlers);
  }

  #receive({ commandId, command }: DesktopCommandMessage): void {
    let failureText: string | null = null;
    try {
      const handler = this.#handlers[command.kind];
      if (!handler) throw new Error(`Nothing takes "${command.kind}" yet.`);
      handler(command as never); // the table pairs kind and command
    } catch (failure) {
      failureText = String(failure);
    }
    const { system, user } = process.cpuUsage();
    const processorMilliseconds = (system + user) / 1000;
    tellController({ kind: 'done', commandId, failureText, processorMilliseconds });
  }
}

export const localDesktop = new LocalDesktop();

function isCommandMessage(message: unknown): message is DesktopCommandMessage {
  return typeof message === 'object' && message !== null && 'command' in message;
}

function tellController(message: DesktopMessage): void {
  if (process.connected) process.send?.(message);
}
