import type { ScreenHistoryStacking } from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PlatformMark, PlatformMarkSize } from '#screens/kit/platforms/PlatformMark.tsx';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { platformSettingsPagePathOf } from '../pages/settingsPages.ts';
import {
  type PlatformLine,
  platformLineMarkLookOfLine,
  platformLineSummaryOf,
} from './platformLines.ts';
import { type PlatformAdditionPort, usePlatformAddition } from './usePlatformAddition.ts';

type UnselectedPlatformLineInputs = {
  readonly serverPort: PlatformAdditionPort;
  readonly platformLine: PlatformLine;
  readonly listPath: string;
  readonly historyStackingAtOpening: () => ScreenHistoryStacking;
  /** Reads the settings again. */
  readonly onChanged: () => unknown;
};

/** A marketplace that the seller doesn't use. It opens where accounts are left on it. */
export function UnselectedPlatformLine({
  serverPort,
  platformLine,
  listPath,
  historyStackingAtOpening,
  onChanged,
}: UnselectedPlatformLineInputs) {
  const { platformCode, platformName, platformCard, isAddable } = platformLine;
  const { lineItemClass, linePressableClass, unpressableLineClass } = useSummaryLineFrameLook();
  const { isAdding, notice, addPlatform } = usePlatformAddition(
    serverPort,
    platformLine,
    onChanged,
  );
  const summaryText = platformCard && platformLineSummaryOf(platformCard).text;
  const content = (
    <>
      <PlatformMark
        platform={platformLine}
        look={platformLineMarkLookOfLine(platformLine)}
        stateText={summaryText ?? platformName}
        size={PlatformMarkSize.ROW}
      />
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="font-medium">{platformName}</span>
        {summaryText && <span className="text-xs text-ink-faint">{summaryText}</span>}
      </span>
    </>
  );
  return (
    <li className={lineItemClass}>
      <div className="flex items-center">
        {platformCard ? (
          <LinkConfirmingLeaving
            to={platformSettingsPagePathOf(listPath, platformCode)}
            historyStackingAtFollowing={historyStackingAtOpening}
            className={cn(linePressableClass, 'min-w-0 flex-1')}
          >
            {content}
          </LinkConfirmingLeaving>
        ) : (
          <span className={cn(unpressableLineClass, 'min-w-0 flex-1')}>{content}</span>
        )}
        {isAddable && (
          <button
            type="button"
            aria-label={`${platformName}を追加`}
            disabled={isAdding}
            onClick={addPlatform}
            className={cn(buttonSecondaryClass, buttonSizeClass.small, 'mr-3 shrink-0')}
          >
            追加
          </button>
        )}
      </div>
      {notice && (
        <div className="px-3 pb-3">
          <ScreenNoticeLine notice={notice} />
        </div>
      )}
    </li>
  );
}
