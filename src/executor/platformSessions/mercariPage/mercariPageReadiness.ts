import type { MercariPageUse } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

type MercariPageRefusal = Extract<MercariPageUse, { isUsable: false }>;

type PagePreparation = {
  /** Has the page renew its login, unless the seller sees it. */
  readonly shouldRenewLogin?: boolean;
};

export type MercariPageReadiness = {
  readonly preparePage: (preparation?: PagePreparation) => Promise<MercariPageUse>;
};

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

  async preparePage(preparation?: PagePreparation): Promise<MercariPageUse> {
    const use = await this.#askHostProcess(preparation);
    if (!use.isUsable) this.#log.logPageRefusal(use);
    return use;
  }

  async #askHostProcess(preparation?: PagePreparation): Promise<MercariPageUse> {
    try {
      const use = await this.#browser.mercariChromePreparePage?.(preparation);
      return use ?? refusalOf('mercariChromePreparePage が主のプロセスから渡っていない');
    } catch (failure) {
      return refusalOf(`メルカリのページを用意できなかった（${failure}）`);
    }
  }
}

function refusalOf(message: string): MercariPageRefusal {
  return { isUsable: false, message };
}
