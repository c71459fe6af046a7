import { useEffect, useMemo } from 'react';
import { NoticeBandEdge, NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SelvioPlatformChangeBandServer } from '#screens/server/frame/platformChangeBandServer.ts';
import { useFrameNoticeStacking } from './frameNoticeStack.tsx';
import { FrameNoticePriority } from './frameNoticeStacking.ts';
import { useFrameReading } from './frameReading.ts';
import {
  PLATFORM_CHANGE_READING_INTERVAL_MILLISECONDS,
  type PlatformChangeBandLine,
  platformChangeBandLinesOf,
} from './platformChangeBandPolicy.ts';

export type PlatformChangeBandPorts = {
  readonly serverPort: Pick<SelvioPlatformChangeBandServer, 'readPlatformChangeSuspicions'>;
};

/** Keeps the seller from looking for a mistake of their own while a marketplace has changed. */
export function PlatformChangeBand({ ports }: { readonly ports: PlatformChangeBandPorts }) {
  const { serverPort } = ports;
  const reading = useMemo(
    () => newServerReading(serverPort.readPlatformChangeSuspicions),
    [serverPort],
  );
  const { record, reread } = useFrameReading(reading);
  useEffect(() => void reread(), [reread]);
  useRepeatedReread(reread, PLATFORM_CHANGE_READING_INTERVAL_MILLISECONDS);
  return <PlatformChangeBandView lines={record ? platformChangeBandLinesOf(record) : []} />;
}

export function PlatformChangeBandView({
  lines,
}: {
  readonly lines: readonly PlatformChangeBandLine[];
}) {
  if (lines.length === 0) return null;
  return (
    <section aria-label="フリマ側の変更のお知らせ" className="empty:hidden">
      {lines.map((line) => (
        <Band key={line.text} line={line} />
      ))}
    </section>
  );
}

function Band({ line: { text, noteText } }: { readonly line: PlatformChangeBandLine }) {
  const tone = NoticeBandTone.ATTENTION;
  const isStacked = useFrameNoticeStacking({
    priority: FrameNoticePriority.PLATFORM_CHANGE,
    tone,
    text,
  });
  if (isStacked) return null;
  return (
    <NoticeBand
      tone={tone}
      text={text}
      supplement={noteText}
      isSupplementForWidePlacementOnly={false}
      edge={NoticeBandEdge.FRAME_STRIP}
    />
  );
}
