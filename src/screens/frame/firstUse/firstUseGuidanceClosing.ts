export type FirstUseGuidanceClosing = {
  readonly isClosed: () => boolean;
  readonly markClosed: () => void;
};

export const FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME = 'selvio.firstUseGuidance.closed';

/** Remembers on this PC that the guidance was closed. Without storage it comes back at each start. */
export function createFirstUseGuidanceClosing(
  storage: Pick<Storage, 'getItem' | 'setItem'> | null | undefined,
): FirstUseGuidanceClosing {
  return {
    isClosed: () => {
      try {
        return storage?.getItem(FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME) === '1';
      } catch {
        return false;
      }
    },
    markClosed: () => {
      try {
        storage?.setItem(FIRST_USE_GUIDANCE_CLOSED_STORAGE_NAME, '1');
      } catch (failure) {
        console.error(
          '[screenFrame] 初期設定の窓を閉じた印を保存できなかった（次に開いたときにもう一度窓が出る）',
          failure,
        );
      }
    },
  };
}
