import { platformKeyOf } from '#executor/platformSessions/requests/platformRequest.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** Has the host process write a marketplace's cookies to disk. Never fails, only logs. */
export class MainProcessPlatformCookieWriting {
  readonly #bridge: Pick<WindowBridge, 'platformSessionFlushCookies'>;
  readonly #log: {
    readonly logCookiesNotWritten: (platformCode: string, failureText: string) => void;
  };

  constructor(
    bridge: Pick<WindowBridge, 'platformSessionFlushCookies'>,
    log: { readonly logCookiesNotWritten: (platformCode: string, failureText: string) => void },
  ) {
    this.#bridge = bridge;
    this.#log = log;
  }

  async writeCookiesToDisk(platformCode: string): Promise<void> {
    const failureText = await this.#failureTextOfWriting(platformKeyOf(platformCode));
    if (failureText !== null) this.#log.logCookiesNotWritten(platformCode, failureText);
  }

  async #failureTextOfWriting(platformKey: string): Promise<string | null> {
    try {
      const answer = await this.#bridge.platformSessionFlushCookies?.({ platformKey });
      if (!answer) return 'platformSessionFlushCookies が主のプロセスから渡っていない';
      return answer.ok ? null : answer.error;
    } catch (failure) {
      return String(failure);
    }
  }
}
