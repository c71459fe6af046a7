import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { type ReflectionLine, ReflectionLineKind } from './listingFieldReflection.ts';

export const REFLECT_TO_OTHER_PLATFORMS_TEXT = 'ほかのフリマにも設定';

export function ListingFieldReflectionButton({
  isBusy,
  onPress,
}: {
  readonly isBusy: boolean;
  readonly onPress: () => void;
}) {
  return (
    <ActionButton
      busy={isBusy}
      onClick={onPress}
      className={cn(buttonLinkClass, '-ml-2 self-start text-xs')}
    >
      {REFLECT_TO_OTHER_PLATFORMS_TEXT}
    </ActionButton>
  );
}

/** Tells which of the other marketplaces have the value now, and why the others don't. */
export function ListingFieldReflectionLines({
  lines,
}: {
  readonly lines: readonly ReflectionLine[];
}) {
  if (lines.length === 0) return null;
  return (
    <div role="status" className="flex flex-col gap-1 text-xs">
      {lines.map((line, position) =>
        line.kind === ReflectionLineKind.FAILED ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: two marketplaces may fail alike
          <ScreenNoticeLine key={position} notice={line.notice} />
        ) : (
          <p key={line.text} className={CLASS_OF_KIND[line.kind]}>
            {line.text}
          </p>
        ),
      )}
    </div>
  );
}

const CLASS_OF_KIND = {
  [ReflectionLineKind.SET]: 'text-success',
  [ReflectionLineKind.UNCHANGED]: 'text-ink-faint',
  [ReflectionLineKind.NOT_SET]: 'text-warning',
};
