import { CheckIcon, ClockIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import {
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { RereadButtonWithMark } from '#screens/kit/operations/RereadButton.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { NoticeBandWithLogin } from '#screens/session/platformLogin/NoticeBandWithLogin.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  type ImportReadingMark,
  ImportReadingMarkState,
  type ImportReadingMarks,
} from '../importList/importReadingMarks.ts';

/** How far the marketplaces' selling lists have been read. */
export function ImportReadingBand({
  readingMarks: { accountSettingsPath, marks, summaryText, warnings },
  onReread,
}: {
  readonly readingMarks: ImportReadingMarks;
  readonly onReread: () => unknown;
}) {
  if (marks.length + warnings.length === 0) return null;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1 @placement:gap-x-3">
        {marks.length > 0 && (
          <ul aria-label="フリマの読み込みの状態" className="flex flex-wrap gap-2">
            {marks.map((mark) => (
              <li key={mark.platformAccountId} className="flex">
                <ReadingMark mark={mark} />
              </li>
            ))}
          </ul>
        )}
        <div className="flex items-center gap-2 @placement:gap-3">
          {summaryText !== null && (
            <span role="status" className="text-xs text-ink-faint">
              {summaryText}
            </span>
          )}
          {accountSettingsPath !== null && (
            <LinkConfirmingLeaving to={accountSettingsPath} className={buttonLinkClass}>
              設定を開く
            </LinkConfirmingLeaving>
          )}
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
  const { platformLoginPort } = useScreenHost();
  const [areOthersShown, setAreOthersShown] = useState(false);
  const [first, ...others] = warnings;
  if (!first) return null;
  const showing = {
    label: `ほか ${others.length} 件`,
    show: () => setAreOthersShown(!areOthersShown),
  };
  return (
    <div className="flex flex-col gap-2">
      {[first, ...(areOthersShown ? others : [])].map((one) => (
        <NoticeBandWithLogin
          key={one.platformAccountId}
          // That the main PC reads the lists is no fault.
          {...(one.warning?.errorNumber ===
          ImportScreenErrorNumber.SNAPSHOT_REFRESH_ONLY_ON_PC.number
            ? { tone: NoticeBandTone.PLAIN }
            : { tone: NoticeBandTone.ATTENTION, errorNumber: one.warning?.errorNumber })}
          text={one.warning?.text ?? ''}
          loginPort={platformLoginPort}
          loginPlatformCode={one.loginPlatformCode}
          {...(one === first &&
            others.length > 0 && {
              followUpsAfterLogin: [
                {
                  kind: NoticeFollowUpKind.OPERATION,
                  label: showing.label,
                  onPress: showing.show,
                },
              ],
              pressingWithoutLogin: {
                kind: NoticeBandPressingKind.OPENS_DETAIL,
                label: showing.label,
                onOpen: showing.show,
              },
            })}
        />
      ))}
    </div>
  );
}
