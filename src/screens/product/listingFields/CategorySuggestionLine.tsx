import {
  type CategorySuggestionDisplay,
  CategorySuggestionDisplayKind,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

const HEADING = 'おすすめカテゴリ';

/** The categories that the marketplace recommends, for a field that has no category picker. */
export function CategorySuggestionLine({
  display,
  onChooseCandidate,
  isDisabled = false,
}: {
  readonly display: CategorySuggestionDisplay;
  readonly onChooseCandidate: (categoryId: string) => void;
  readonly isDisabled?: boolean;
}) {
  switch (display.kind) {
    case CategorySuggestionDisplayKind.HIDDEN:
      return null;
    case CategorySuggestionDisplayKind.CANDIDATES:
      return (
        // biome-ignore lint/a11y/useSemanticElements: no fields, but buttons
        <div role="group" aria-label={HEADING} className="flex flex-wrap items-center gap-1.5">
          <span className="text-xs text-ink-faint">{HEADING}</span>
          {display.candidates.map(({ categoryId, label, fullPathText, isEntered }) => (
            <button
              key={categoryId}
              type="button"
              title={fullPathText ?? undefined}
              aria-pressed={isEntered}
              disabled={isDisabled}
              onClick={() => onChooseCandidate(categoryId)}
              className={cn(candidateClass, focusRingClass)}
            >
              {label}
            </button>
          ))}
        </div>
      );
    default:
      return <p className="text-xs text-ink-faint">{display.text}</p>;
  }
}

const candidateClass =
  'min-h-7 max-w-full rounded-lg border border-line-strong bg-white px-2 py-0.5 text-left text-xs text-ink-soft transition duration-100 hover:bg-hover active:bg-fill disabled:pointer-events-none disabled:opacity-40 aria-pressed:border-accent aria-pressed:bg-accent-ground aria-pressed:font-semibold aria-pressed:text-accent pointer-coarse:min-h-11 pointer-coarse:px-3';
