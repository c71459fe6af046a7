import { CheckIcon, ClockIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButtonWithMark } from '#screens/kit/operations/RereadButton.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { PlatformLoginButtonWithNotice } from '#screens/session/platformLogin/PlatformLoginButtonWithNotice.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  type ImportReadingMark,
  ImportReadingMarkState,
  type ImportReadingMarks,
} from '../importList/importReadingMarks.ts';

/** How far the marketplaces' selling lists have been read. */
export function ImportReadingBand({
  readingMarks: { marks, summaryText, warnings },
  onReread,
}: {
  readonly readingMarks: ImportReadingMarks;
  readonly onReread: () => unknown;
}) {
  if (marks.length === 0) return null;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 @placement:gap-x-3">
        <ul aria-label="フリマの読み込みの状態" className="flex flex-wrap gap-2">
          {marks.map((mark) => (
            <li key={mark.platformAccountId} className="flex">
              <ReadingMark mark={mark} />
            </li>
          ))}
        </ul>
        <div className="flex items-center gap-2 @placement:gap-3">
          <span role="status" className="text-xs text-ink-faint">
            {summaryText}
          </span>
          <RereadButtonWithMark onReread={onReread} />
        </div>
      </div>
      <Warnings warnings={warnings} />
    </div>
  );
}

function ReadingMark({
  mark: { accessibleName, platform, state },
}: {
  readonly mark: ImportReadingMark;
}) {
  const { className, mark: badgeMark } = BADGES[state];
  return (
    <span
      role="img"
      aria-label={accessibleName}
      title={accessibleName}
      className="relative m-1 flex"
    >
      <PlatformLogo platform={platform} isDecorative />
      <span
        aria-hidden="true"
        data-reading-mark={state}
        className={cn(
          'absolute -right-1.5 -bottom-1.5 flex size-3.5 items-center justify-center rounded-full text-[0.625rem] leading-none font-bold text-white ring-2 ring-canvas [&>svg]:size-2.5 [&>svg]:stroke-3',
          className,
        )}
      >
        {badgeMark}
      </span>
    </span>
  );
}

const BADGES: Readonly<
  Record<ImportReadingMarkState, { readonly mark: ReactNode; readonly className: string }>
> = {
  [ImportReadingMarkState.READING]: { mark: <ClockIcon />, className: 'bg-mark' },
  [ImportReadingMarkState.READ]: { mark: <CheckIcon />, className: 'bg-success' },
  [ImportReadingMarkState.NOT_READ]: { mark: '!', className: 'bg-danger' },
};

/** The first one stands for the others until the seller asks for them. */
function Warnings({ warnings }: Pick<ImportReadingMarks, 'warnings'>) {
  const [areOthersShown, setAreOthersShown] = useState(false);
  const [first, ...others] = warnings;
  if (!first?.warning) return null;
  return (
    <div className="flex flex-col items-start gap-2 *:data-notice-band:w-full">
      <NoticeBand
        tone={NoticeBandTone.ATTENTION}
        text={first.warning.text}
        errorNumber={first.warning.errorNumber}
        pressing={
          others.length > 0
            ? {
                kind: NoticeBandPressingKind.OPENS_DETAIL,
                label: `ほか ${others.length} 件`,
                onOpen: () => setAreOthersShown(!areOthersShown),
              }
            : undefined
        }
      />
      <LoginButton platformCode={first.loginPlatformCode} />
      {areOthersShown &&
        others.map(({ loginPlatformCode, platformAccountId, warning }) => (
          <div key={platformAccountId} className="flex flex-col items-start gap-1">
            {warning && <ScreenNoticeLine notice={warning} tone="warning" />}
            <LoginButton platformCode={loginPlatformCode} />
          </div>
        ))}
    </div>
  );
}

function LoginButton({ platformCode }: { readonly platformCode: string | null }) {
  const { platformLoginPort } = useScreenHost();
  return (
    platformLoginPort &&
    platformCode !== null && (
      <PlatformLoginButtonWithNotice loginPort={platformLoginPort} platformCode={platformCode} />
    )
  );
}
