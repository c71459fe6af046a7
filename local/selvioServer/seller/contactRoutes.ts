import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { notAccepted } from '../routeAnswer.ts';
import { sellerPart } from '../sellerState.ts';

const MAX_INQUIRIES_AN_HOUR = 5;

const inquiryFields = {
  name: z.string().trim().min(1).max(100),
  email: z.string().trim().min(1),
  subject: z.string().trim().min(1).max(150),
  message: z.string().trim().min(10),
};

/** What sellers have asked the support. Nobody answers here. */
export const inquiriesOf = sellerPart(
  'inquiries',
  z.object({
    inquiries: z.array(z.object({ ...inquiryFields, sentAt: z.iso.datetime() })).default([]),
  }),
);

export const contactRoutes: readonly Route[] = [
  route('GET api/contact/defaults/', { answer: { email: z.string() } }, ({ seller }) => ({
    email: seller.username,
  })),

  route(
    'POST api/contact/inquiries/',
    // People don't see the website field: whoever fills it in is a program.
    { body: { ...inquiryFields, website: z.string() } },
    ({ body: { website, ...inquiry }, now, seller }) => {
      if (website !== '') return {};
      if (!z.email().safeParse(inquiry.email).success) {
        const detail = 'メールアドレスの形が正しくありません。';
        throw notAccepted(400, 'E-SERVER-400', { detail });
      }
      const { inquiries } = inquiriesOf(seller);
      const anHourAgo = new Date(now.getTime() - 3_600_000);
      const lately = inquiries.filter(({ sentAt }) => new Date(sentAt) > anHourAgo);
      if (lately.length >= MAX_INQUIRIES_AN_HOUR) throw notAccepted(429, 'E-SERVER-429');
      inquiries.push({ ...inquiry, sentAt: now.toISOString() });
      return {};
    },
  ),
];
