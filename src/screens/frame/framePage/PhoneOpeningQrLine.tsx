import { SmartphoneIcon } from 'lucide-react';
import { useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { MobileLoginQrWindow } from '#screens/kit/windows/MobileLoginQrWindow.tsx';
import { canOfferPhoneOpeningQr } from '#screens/session/screenHost/screenHostKind.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { createPhoneOpeningQrPort, type PhoneOpeningQrPort } from '../framePorts/framePorts.ts';
import { mobileLoginUrlOpeningSelvio } from '../webScreen/mobileLogin.ts';

type PhoneOpeningQrLineInputs = {
  readonly lineClass: string;
  readonly qrPort?: PhoneOpeningQrPort;
};

/** Opens the same screens on the seller's phone, which itself has no such line. */
export function PhoneOpeningQrLine({ lineClass, qrPort }: PhoneOpeningQrLineInputs) {
  const host = useScreenHost();
  const [isOpen, setIsOpen] = useState(false);
  if (!canOfferPhoneOpeningQr(host.hostKind)) return null;
  return (
    <>
      <button type="button" className={lineClass} onClick={() => setIsOpen(true)}>
        <SmartphoneIcon aria-hidden="true" />
        スマホで開く
      </button>
      {isOpen && <PhoneOpeningQrWindow qrPort={qrPort} onClose={() => setIsOpen(false)} />}
    </>
  );
}

export const PHONE_OPENING_QR_WINDOW_WORDS = {
  title: 'スマホで Selvio を開く',
  description:
    'QR コードをスマホで読み取ると、この Selvio と同じ画面がログインした状態で開きます。QR コードはログインの代わりになるので、ほかの人に見せないでください。',
  footnote: 'スマホで開いたら閉じてください。',
};

export function PhoneOpeningQrWindow({
  qrPort,
  onClose,
}: Pick<PhoneOpeningQrLineInputs, 'qrPort'> & { readonly onClose: () => void }) {
  const host = useScreenHost();
  const [usedPort] = useState(() => qrPort ?? createPhoneOpeningQrPort(host));
  return (
    <MobileLoginQrWindow
      words={PHONE_OPENING_QR_WINDOW_WORDS}
      issueQr={async () => {
        if (!usedPort) return { kind: ServerAnswerKind.NOT_REACHED };
        const answer = await usedPort.issueMobileProductCreationQr();
        if (answer.kind !== ServerAnswerKind.DONE) return answer;
        const mobileLoginUrl = mobileLoginUrlOpeningSelvio(answer.doneBody.mobileLoginUrl);
        return { ...answer, doneBody: { ...answer.doneBody, mobileLoginUrl } };
      }}
      onClose={onClose}
    />
  );
}
