import { toast } from 'sonner';
import type { PlatformLoginPort } from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformMark, PlatformMarkList } from '#screens/kit/platforms/PlatformMark.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import { useLoginWindowOpening } from '#screens/session/platformLogin/useLoginWindowOpening.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

/** How the seller's accounts stand on each marketplace, and the way to mend it. */
export function PlatformAccountMarks({
  marks,
}: {
  readonly marks: readonly PlatformAccountMark[] | null;
}) {
  const { platformLoginPort } = useScreenHost();
  if (!marks || marks.length === 0) return null;
  return (
    <PlatformMarkList listLabel="フリマのアカウント">
      {marks.map((mark) =>
        mark.opensLoginWindow && platformLoginPort ? (
          <LoginMark
            key={mark.platform.platformCode}
            mark={mark}
            platformLoginPort={platformLoginPort}
          />
        ) : (
          <LinkConfirmingLeaving
            key={mark.platform.platformCode}
            to={mark.destination}
            title={nameOf(mark)}
            aria-label={nameOf(mark)}
            className={pressableMarkClass}
          >
            <PlatformMark {...mark} />
          </LinkConfirmingLeaving>
        ),
      )}
    </PlatformMarkList>
  );
}

const pressableMarkClass = cn('flex rounded-lg disabled:opacity-40', focusRingClass);

function nameOf({ platform, stateText }: PlatformAccountMark): string {
  return `${platform.platformName}: ${stateText}`;
}

function LoginMark({
  mark,
  platformLoginPort,
}: {
  readonly mark: PlatformAccountMark;
  readonly platformLoginPort: PlatformLoginPort;
}) {
  const { failureReportingPort } = useScreenHost();
  const { platformCode } = mark.platform;
  const { isOpening, notice, openLogin } = useLoginWindowOpening(
    platformLoginPort,
    platformCode,
    ({ text, errorNumber }) => {
      toast.error(`${text} エラー番号 ${errorNumber}`);
      failureReportingPort?.reportFailure({
        operationName: '右上の印からフリマのログインを開く',
        description: '右上の錠の印を押したが、フリマのログインを開けなかった',
        details: { platformCode, errorNumber },
      });
    },
  );
  const name = notice ? `${nameOf(mark)}（${notice.text}）` : nameOf(mark);
  return (
    <button
      type="button"
      title={name}
      aria-label={name}
      disabled={isOpening}
      className={pressableMarkClass}
      onClick={openLogin}
    >
      <PlatformMark {...mark} />
    </button>
  );
}
