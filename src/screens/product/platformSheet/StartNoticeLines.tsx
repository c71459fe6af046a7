import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

/** Why a marketplace was left out of a start. */
export type StartNotice = {
  readonly texts: readonly string[];
  readonly errorNumber: string | null;
};

export function StartNoticeLines({
  notice: { texts, errorNumber },
}: {
  readonly notice: StartNotice;
}) {
  const [firstText = '', ...furtherTexts] = texts;
  return (
    <div className="flex flex-col gap-1 text-xs text-warning">
      {errorNumber === null ? (
        <p role="alert" className="whitespace-pre-line">
          {firstText}
        </p>
      ) : (
        <ScreenNoticeLine notice={{ text: firstText, errorNumber }} tone="warning" />
      )}
      {furtherTexts.map((text) => (
        <p key={text}>・{text}</p>
      ))}
    </div>
  );
}
