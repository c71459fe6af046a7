import { MailIcon } from 'lucide-react';
import { useState } from 'react';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ScreenHeadingBand } from '#screens/kit/layouts/ScreenHeadingBand.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { useScreenTopBarSlot } from '#screens/navigation/screenTopBarSharing.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { useCurrentUser } from '#screens/session/selvioSession/useCurrentUser.ts';
import { createInquiryPorts } from './contactInquiry.ts';
import { InquiryForm } from './InquiryForm.tsx';

const HEADING = { screenTitle: 'お問い合わせ', parentScreenPath: '/' };

/** Where a seller writes to Selvio's support. */
export function ContactPage() {
  const { authed, userId } = useCurrentUser();
  const host = useScreenHost();
  const [ports] = useState(() => createInquiryPorts(host));
  useScreenTopBarSlot(HEADING);
  return (
    <>
      <ScreenHeadingBand {...HEADING} />
      <div className="mx-auto w-full max-w-2xl p-4">
        {authed ? <InquiryForm userId={userId} ports={ports} /> : <LoginNeeded />}
      </div>
    </>
  );
}

function LoginNeeded() {
  return (
    <EmptyState
      icon={<MailIcon />}
      title="お問い合わせにはログインが必要です"
      description="アカウントにログインすると、サポートへ直接お問い合わせいただけます。"
      action={
        <LinkConfirmingLeaving
          to="/login"
          className={cn(buttonPrimaryClass, buttonSizeClass.large)}
        >
          ログイン画面へ
        </LinkConfirmingLeaving>
      }
    />
  );
}
