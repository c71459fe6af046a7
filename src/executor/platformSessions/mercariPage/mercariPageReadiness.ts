import type { MercariPageUse } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

type MercariPageRefusal = Extract<MercariPageUse, { isUsable: false }>;

export type MercariPageReadiness = { readonly preparePage: () => Promise<MercariPageUse> };

/** Has the host process make Mercari's page ready, and tells whether it may be used. Never fails. */
export class MainProcessMercariPageReadiness implements MercariPageReadiness {
  readonly #browser: Pick<WindowBridge, 'mercariChromePreparePage'>;
  readonly #log: { readonly logPageRefusal: (refusal: MercariPageRefusal) => void };

  constructor({
    browser,
    refusalLog,
  }: {
    readonly browser: Pick<WindowBridge, 'mercariChromePreparePage'>;
    readonly refusalLog: { readonly logPageRefusal: (refusal: MercariPageRefusal) => void };
  }) {
    this.#browser = browser;
    this.#log = refusalLog;
  }

  async preparePage(): Promise<MercariPageUse> {
    const use = await this.#askHostProcess();
    if (!use.isUsable) this.#log.logPageRefusal(use);
    return use;
  }

  async #askHostProcess(): Promise<MercariPageUse> {
    try {
      const use = await this.#browser.mercariChromePreparePage?.();
      return use ?? refusalOf('mercariChromePreparePage が主のプロセスから渡っていない');
    } catch (failure) {
      return refusalOf(`メルカリのページを用意できなかった（${failure}）`);
    }
  }
}

function refusalOf(message: string): MercariPageRefusal {
  return { isUsable: false, message };
}
