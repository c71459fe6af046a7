import type { ContactInquiry } from './contactInquiry.ts';

const MIN_MESSAGE_LENGTH = 10;

/** Why an inquiry is not sent, of its first field that lacks something. Its texts are trimmed. */
export function inquiryProblemOf({ subject, name, email, message }: ContactInquiry): string | null {
  if (subject === '') return '件名を入力してください';
  if (name === '') return 'お名前を入力してください';
  if (email === '') return 'メールアドレスを入力してください';
  if (message.length < MIN_MESSAGE_LENGTH) {
    return `お問い合わせ内容は${MIN_MESSAGE_LENGTH}文字以上で入力してください`;
  }
  return null;
}

export function notSentTextOf(
  { status, detail }: { readonly status: number; readonly detail?: string },
  /** Also true for a login that could not be renewed just now. */
  isLoggedIn: boolean,
): string {
  if (status === 401 && !isLoggedIn) return 'セッションが切れました。再ログインしてください。';
  switch (status) {
    case 400:
      return detail || '入力内容に誤りがあります。';
    case 429:
      return '短時間に多数の送信が検知されました。時間をおいてから、再度お試しください。';
    case 503:
      return 'ネットワークエラーが発生しました。接続をご確認ください。';
    default:
      return '送信に失敗しました。時間をおいてから、再度お試しください。';
  }
}
