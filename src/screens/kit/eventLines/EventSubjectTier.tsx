import { useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { StatusBadge, type StatusBadgeRecord } from '#screens/kit/conditions/StatusBadge.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';

export type EventSubject = {
  readonly name: string;
  readonly imageUrl?: string | null;
  /** Its logo stands in for a missing photo. */
  readonly platform?: PicturedPlatform | null;
};

export function EventSubjectTier({
  subject,
  subjectStatus,
}: {
  readonly subject?: EventSubject;
  readonly subjectStatus?: StatusBadgeRecord;
}) {
  const shownSubject = subject && <Subject {...subject} />;
  if (!subjectStatus) return shownSubject;
  return (
    <div
      data-event-subject-tier=""
      className="flex min-w-0 flex-col items-start gap-1 @min-[40rem]/screen:flex-row @min-[40rem]/screen:items-center @min-[40rem]/screen:gap-2"
    >
      {shownSubject}
      <span className="flex max-w-full shrink-0">
        <StatusBadge {...subjectStatus} />
      </span>
    </div>
  );
}

function Subject({ name, imageUrl, platform }: EventSubject) {
  const [unreadableUrl, setUnreadableUrl] = useState<string | null>(null);
  return (
    <div className="flex min-h-8 max-w-full min-w-0 items-center gap-2">
      {imageUrl && imageUrl !== unreadableUrl ? (
        <img
          loading="lazy"
          src={imageUrl}
          alt=""
          data-event-subject-image=""
          onError={() => setUnreadableUrl(imageUrl)}
          className={cn('size-8 shrink-0 rounded-md bg-fill object-cover', photoEdgeClass)}
        />
      ) : (
        platform && (
          <span data-event-subject-platform="" className="flex shrink-0">
            <PlatformLogo platform={platform} />
          </span>
        )
      )}
      <span className="truncate">{name}</span>
    </div>
  );
}
