import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { NoticeWithHint } from './importNotices.ts';

export function NoticeTexts({ notices }: { readonly notices: readonly NoticeWithHint[] }) {
  return (
    <ul className="flex list-disc flex-col gap-1 pl-5 text-xs leading-5 text-ink-soft">
      {notices.map(({ text, hint }) => (
        <li key={text}>
          {text}
          {hint !== null && <InfoHint label="詳しく">{hint}</InfoHint>}
        </li>
      ))}
    </ul>
  );
}
