import { ExecutorWindowLoginBindingAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The executor window works for the seller who is logged in to Selvio, and for nobody else. */
type ExecutorWindowForSelvioLogin = {
  readonly stopExecutorWindowForLogout: () => Promise<boolean>;
  /** The host process keeps the credentials with which the next seller has just logged in. */
  readonly stopExecutorWindowForNextSeller: () => Promise<boolean>;
  readonly openExecutorWindowAfterLogin: () => void;
};

/** Null where the host process offers no executor window. */
export function executorWindowForSelvioLoginOf({
  executorWindowForSelvioLogin: host,
}: WindowBridge): ExecutorWindowForSelvioLogin | null {
  if (!host?.closeExecutorWindowForLogout || !host.openExecutorWindowAfterLogin) return null;
  const stop = async (shouldKeepCredentials: boolean): Promise<boolean> => {
    try {
      const answer = await host.closeExecutorWindowForLogout({ shouldKeepCredentials });
      return answer === ExecutorWindowLoginBindingAnswer.DONE;
    } catch (failure) {
      console.error('[screenHost] 実行器の窓を止めて閉じる頼みを送れなかった', failure);
      return false;
    }
  };
  return {
    stopExecutorWindowForLogout: () => stop(false),
    stopExecutorWindowForNextSeller: () => stop(true),
    openExecutorWindowAfterLogin: () => {
      host.openExecutorWindowAfterLogin().catch((failure: unknown) => {
        console.error('[screenHost] 実行器の窓を開く頼みを送れなかった', failure);
      });
    },
  };
}
