import { useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

/** A picture from a marketplace, beside the words that name the choice. An empty tile when it is gone. */
export function ChoicePicture({
  pictureUrl,
  className,
}: {
  readonly pictureUrl: string;
  readonly className: string;
}) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  return (
    <span className={cn('shrink-0 overflow-hidden rounded-md bg-fill', className)}>
      {pictureUrl !== failedUrl && (
        <img
          key={pictureUrl}
          src={pictureUrl}
          alt=""
          loading="lazy"
          onError={() => setFailedUrl(pictureUrl)}
          className="size-full object-cover"
        />
      )}
    </span>
  );
}
