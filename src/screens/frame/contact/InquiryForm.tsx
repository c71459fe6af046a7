import { LoaderCircleIcon, SendIcon } from 'lucide-react';
import { type ComponentProps, type FormEvent, useEffect, useId, useState } from 'react';
import { toast } from 'sonner';
import {
  buttonLinkClass,
  buttonPrimaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Input, Label, Textarea } from '#screens/kit/basics/Input.tsx';
import {
  isLoggedInToSelvio,
  SelvioTokenStorageName,
} from '#screens/session/selvioLogin/selvioLogin.ts';
import { clearContactDraft, loadContactDraft, saveContactDraft } from './contactDraft.ts';
import type { InquiryPorts } from './contactInquiry.ts';
import { inquiryProblemOf, notSentTextOf } from './inquiryTexts.ts';

const NOTHING_WRITTEN = { subject: '', message: '' };

/** What is written stays as a draft on this PC until it is sent. */
export function InquiryForm({
  userId,
  ports,
}: {
  readonly userId: string | null;
  readonly ports: InquiryPorts;
}) {
  const [restoredDraft] = useState(() => loadContactDraft(userId));
  const [isDraftTold, setIsDraftTold] = useState(restoredDraft !== null);
  const [written, setWritten] = useState(restoredDraft ?? NOTHING_WRITTEN);
  const [sender, setSender] = useSender(ports);
  const [website, setWebsite] = useState('');
  const [isSending, setIsSending] = useState(false);

  const write = (changed: Partial<typeof written>) => {
    const draft = { ...written, ...changed };
    setWritten(draft);
    saveContactDraft(userId, draft);
  };
  const clear = () => {
    setWritten(NOTHING_WRITTEN);
    clearContactDraft(userId);
    setIsDraftTold(false);
  };
  const send = async (event: FormEvent) => {
    event.preventDefault();
    const inquiry = {
      name: sender.name.trim(),
      email: sender.email.trim(),
      subject: written.subject.trim(),
      message: written.message.trim(),
      website,
    };
    const problem = inquiryProblemOf(inquiry);
    if (problem !== null) {
      toast.error(problem);
      return;
    }
    setIsSending(true);
    const sending = await ports.submitInquiry(inquiry);
    setIsSending(false);
    if (sending.ok) {
      toast.success('お問い合わせを送信しました。担当より2営業日以内にご返信いたします。');
      clear();
    } else {
      const refreshToken = localStorage.getItem(SelvioTokenStorageName.REFRESH);
      toast.error(notSentTextOf(sending, isLoggedInToSelvio(refreshToken)));
    }
  };

  return (
    <form className={cn(surfaceClass, 'flex flex-col gap-4 p-4')} noValidate onSubmit={send}>
      <p className="text-sm leading-6 text-ink-soft">
        ご不明点・ご要望をお寄せください。返信はご登録のメールアドレス宛にお送りします。
      </p>
      {isDraftTold && (
        <div className="flex items-center gap-1">
          <p role="status" className="text-xs text-ink-faint">
            書きかけを戻しました
          </p>
          <button type="button" className={buttonLinkClass} disabled={isSending} onClick={clear}>
            消す
          </button>
        </div>
      )}
      <TextInput
        label="件名"
        value={written.subject}
        maxLength={150}
        disabled={isSending}
        autoFocus
        onChange={(event) => write({ subject: event.target.value })}
      />
      <TextInput
        label="お名前"
        value={sender.name}
        maxLength={100}
        autoComplete="name"
        disabled={isSending}
        onChange={(event) => setSender({ ...sender, name: event.target.value })}
      />
      <TextInput
        label="メールアドレス"
        type="email"
        value={sender.email}
        autoComplete="email"
        disabled={isSending}
        onChange={(event) => setSender({ ...sender, email: event.target.value })}
      />
      <MessageInput
        value={written.message}
        disabled={isSending}
        onChange={(event) => write({ message: event.target.value })}
      />
      {/* Nobody sees it: whoever fills it in is a machine. */}
      <div aria-hidden="true" className="absolute left-[-9999px] size-px overflow-hidden">
        <label>
          Website
          <input
            type="text"
            name="website"
            tabIndex={-1}
            autoComplete="off"
            value={website}
            disabled={isSending}
            onChange={(event) => setWebsite(event.target.value)}
          />
        </label>
      </div>
      <button
        type="submit"
        disabled={isSending}
        className={cn(buttonPrimaryClass, buttonSizeClass.large, 'self-end')}
      >
        {isSending ? <LoaderCircleIcon className="animate-spin" /> : <SendIcon />}
        {isSending ? '送信中…' : '送信する'}
      </button>
    </form>
  );
}

/** Filled in from the seller's account, unless the seller was faster. */
function useSender({ fetchContactDefaults }: InquiryPorts) {
  const [sender, setSender] = useState({ name: '', email: '' });
  useEffect(() => {
    let isShown = true;
    fetchContactDefaults().then((defaults) => {
      if (!isShown || !defaults) return;
      setSender(({ name, email }) => ({
        name: name || defaults.name,
        email: email || defaults.email,
      }));
    });
    return () => {
      isShown = false;
    };
  }, [fetchContactDefaults]);
  return [sender, setSender] as const;
}

function TextInput({ label, ...attributes }: ComponentProps<'input'> & { readonly label: string }) {
  const inputId = useId();
  return (
    <div className="flex flex-col gap-1.5">
      <RequiredLabel inputId={inputId} label={label} />
      <Input id={inputId} required {...attributes} />
    </div>
  );
}

function MessageInput(attributes: ComponentProps<'textarea'>) {
  const inputId = useId();
  return (
    <div className="flex flex-col gap-1.5">
      <RequiredLabel inputId={inputId} label="お問い合わせ内容" />
      <Textarea
        id={inputId}
        required
        rows={8}
        className="min-h-52 pointer-coarse:min-h-52"
        placeholder="お困りの内容を具体的にお書きください (10文字以上)"
        {...attributes}
      />
    </div>
  );
}

function RequiredLabel({ inputId, label }: { readonly inputId: string; readonly label: string }) {
  return (
    <Label htmlFor={inputId} className="gap-1">
      {label}
      <span aria-hidden="true" className="text-danger">
        *
      </span>
    </Label>
  );
}
