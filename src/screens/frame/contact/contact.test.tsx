import { Toaster } from 'sonner';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { InquiryPorts } from './contactInquiry.ts';
import { InquiryForm } from './InquiryForm.tsx';

const subject = page.getByRole('textbox', { name: '件名' });
const message = page.getByRole('textbox', { name: 'お問い合わせ内容' });
const sendButton = page.getByRole('button', { name: '送信する' });

test('what was written outlives the screen and a failed sending, but not its arrival', async () => {
  const submit = vi.fn<InquiryPorts['submitInquiry']>(async () => ({ ok: false, status: 429 }));
  const form = (
    <>
      <InquiryForm
        userId="7"
        ports={{
          fetchContactDefaults: async () => ({ name: '花子', email: 'hanako@selvio.example' }),
          submitInquiry: submit,
        }}
      />
      <Toaster />
    </>
  );
  const drawAnew = draw(form);
  await expect.element(subject).toHaveFocus();
  await subject.fill(' 売却 ');
  await message.fill('取り下げが遅れます。');
  drawAnew(null);
  drawAnew(form);
  await expect.element(page.getByText('書きかけを戻しました')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'お名前' })).toHaveValue('花子');

  await sendButton.click();
  await expect.element(page.getByText(/短時間に多数の送信/)).toBeVisible();
  await expect.element(message).toHaveValue('取り下げが遅れます。');

  submit.mockResolvedValue({ ok: true });
  await sendButton.click();
  await expect.element(message).toHaveValue('');
  await expect.element(page.getByText('書きかけを戻しました')).not.toBeInTheDocument();
  expect(submit.mock.lastCall).toEqual([
    {
      name: '花子',
      email: 'hanako@selvio.example',
      subject: '売却',
      message: '取り下げが遅れます。',
      website: '',
    },
  ]);
  expect(localStorage.length).toBe(0);
});

test('a name typed before that of the account arrives stays', async () => {
  const defaults =
    Promise.withResolvers<Awaited<ReturnType<InquiryPorts['fetchContactDefaults']>>>();
  const ports = {
    fetchContactDefaults: () => defaults.promise,
    submitInquiry: async () => ({ ok: true }) as const,
  };
  draw(<InquiryForm userId="7" ports={ports} />);
  const name = page.getByRole('textbox', { name: 'お名前' });
  await name.fill('佐藤商店');
  defaults.resolve({ name: '花子', email: 'hanako@selvio.example' });
  await expect
    .element(page.getByRole('textbox', { name: 'メールアドレス' }))
    .toHaveValue('hanako@selvio.example');
  await expect.element(name).toHaveValue('佐藤商店');
});
