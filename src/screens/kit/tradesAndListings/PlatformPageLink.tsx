import { ExternalLinkIcon } from 'lucide-react';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useNotOpenedNotice } from '#screens/navigation/useNotOpenedNotice.ts';
import { usePublicPageOpener } from '#screens/navigation/usePublicPageOpener.tsx';

export const auxiliaryLinkClass = `inline-flex items-center gap-0.5 rounded-xs text-xs text-ink-faint hover:underline ${focusRingClass}`;

/**
 * Opens a page of the marketplace in the system's browser. No ordinary link: the address comes from the
 * marketplace, and the host process has to check it.
 */
export function PlatformPageLink({ url }: { readonly url: string }) {
  const { openPage, notOpenedNotice } = useNotOpenedNotice(usePublicPageOpener());
  return (
    <>
      <button
        type="button"
        data-touch-hit-area=""
        onClick={() => openPage(url)}
        className={auxiliaryLinkClass}
      >
        フリマで開く
        <ExternalLinkIcon aria-hidden="true" className="size-3.5" />
      </button>
      {notOpenedNotice && (
        <div className="basis-full">
          <ScreenNoticeLine notice={notOpenedNotice} />
        </div>
      )}
    </>
  );
}
