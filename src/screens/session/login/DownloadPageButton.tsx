import { useSyncExternalStore } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { updateRequiredStore } from '#screens/session/updateRequiredStore.ts';
import { SELVIO_SITE_ORIGIN } from '#shared/serverClient/serverBaseUrl.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/** Leads to the version that the server requires. */
export function DownloadPageButton({
  store = updateRequiredStore,
  size = 'medium',
}: {
  readonly store?: typeof updateRequiredStore;
  readonly size?: keyof typeof buttonSizeClass;
}) {
  const update = useSyncExternalStore(store.subscribe, store.getSnapshot);
  const open = async () => {
    const address = (update.required && update.downloadUrl) || `${SELVIO_SITE_ORIGIN}/download/`;
    const answer = await windowBridge().openExternal?.(address);
    if (!answer?.ok) console.error('[updateRequired] 入手先を開けませんでした', answer?.error);
  };
  return (
    <button
      type="button"
      className={`${buttonSecondaryClass} ${buttonSizeClass[size]}`}
      onClick={open}
    >
      ダウンロードページを開く
    </button>
  );
}
