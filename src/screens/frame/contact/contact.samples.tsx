import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ContactPage } from './ContactPage.tsx';
import { saveContactDraft } from './contactDraft.ts';
import type { InquiryPorts } from './contactInquiry.ts';
import { InquiryForm } from './InquiryForm.tsx';

const PORTS: InquiryPorts = {
  fetchContactDefaults: async () => ({ name: '佐藤 花子', email: 'hanako@selvio.example' }),
  submitInquiry: async () => ({ ok: true }),
};

export const samples = declareScreenSamples('contact', 'お問い合わせ', [
  sampleScene(StandardSampleScene.EMPTY, 'ログインの前', () => <ContactPage />),
  sampleScene(StandardSampleScene.TYPICAL, '書く前', () => (
    <InquiryForm userId={null} ports={PORTS} />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い書きかけ', () => {
    saveContactDraft('sample', {
      subject: 'メルカリで売れた商品が、ラクマの出品から取り下げられていないことがあります',
      message: '昨日の夜に売れた商品です。'.repeat(24),
    });
    return <InquiryForm userId="sample" ports={PORTS} />;
  }),
]);
