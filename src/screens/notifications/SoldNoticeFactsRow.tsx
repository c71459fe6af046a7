import { platformMarkLookOf } from '#screens/catalogue/platforms/platformMarkLook.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  PlatformMark,
  PlatformMarkList,
  PlatformMarkSize,
} from '#screens/kit/platforms/PlatformMark.tsx';
import { SOLD_NOTICE_TEXTS, type SoldNoticeFacts } from './soldNoticeFacts.ts';

export function SoldNoticeFactsRow({
  facts: { failureTexts, isPricePending, marks, priceText, stockText },
}: {
  readonly facts: SoldNoticeFacts;
}) {
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 tabular-nums">
        {priceText !== null && (
          <span className={cn(!isPricePending && 'font-semibold text-ink')}>{priceText}</span>
        )}
        {stockText !== null && <span>{stockText}</span>}
        {marks.length > 0 && (
          <PlatformMarkList listLabel={SOLD_NOTICE_TEXTS.marksLabel}>
            {marks.map(({ markFacts, platform, stateText }) => (
              <PlatformMark
                key={platform.platformCode}
                platform={platform}
                look={platformMarkLookOf(markFacts)}
                stateText={stateText}
                size={PlatformMarkSize.SMALL}
              />
            ))}
          </PlatformMarkList>
        )}
      </div>
      {failureTexts.map((text) => (
        <div key={text} className="text-danger">
          {text}
        </div>
      ))}
    </>
  );
}
