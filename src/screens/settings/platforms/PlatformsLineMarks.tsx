import { PlatformMark } from '#screens/kit/platforms/PlatformMark.tsx';
import type { PlatformCard } from '#screens/session/platformLogin/platformCards.ts';
import { platformLineMarkLookOf, platformLineSummaryOf } from './platformLines.ts';

/** The marketplaces in use at a glance. The line's text says what matters of them. */
export function PlatformsLineMarks({
  platformCards,
}: {
  readonly platformCards: readonly PlatformCard[];
}) {
  const selectedCards = platformCards.filter((card) => card.isSelected);
  if (selectedCards.length === 0) return null;
  return (
    <span aria-hidden="true" className="flex flex-wrap gap-1.5 @placement/summary-line:justify-end">
      {selectedCards.map((card) => (
        <PlatformMark
          key={card.platformCode}
          platform={card}
          look={platformLineMarkLookOf(card)}
          stateText={platformLineSummaryOf(card).text}
        />
      ))}
    </span>
  );
}
