import { useSyncExternalStore } from 'react';
import { updateRequiredStore } from '#renderer/appUpdate/updateRequiredStore.ts';
import {
  buttonSecondaryClass,
  buttonSizeClass,
} from '#renderer/screenComponents/basics/buttonClasses.ts';
import { SELVIO_SITE_ORIGIN } from '#serverPorts/client/serverBaseUrl.ts';
import { windowBridge } from '#windowBridge/windowBridge.ts';

/** Leads to the version that the server requires. */
export function DownloadPageButton() {
  const update = useSyncExternalStore(
    updateRequiredStore.subscribe,
    updateRequiredStore.getSnapshot,
  );
  const open = async () => {
    const address = (update.required && update.downloadUrl) || `${SELVIO_SITE_ORIGIN}/download/`;
    const answer = await windowBridge().openExternal?.(address);
    if (!answer?.ok) console.error('[updateRequired] 入手先を開けませんでした', answer?.error);
  };
  return (
    <button
      type="button"
      className={`${buttonSecondaryClass} ${buttonSizeClass.medium}`}
      onClick={open}
    >
      ダウンロードページを開く
    </button>
  );
}
