import { newDigits, type SellerAccount, type SellerRecords } from '../marketplaceRecords.ts';
import { connectionOf, orderOf, type PagePosition, secondsOf } from './mercariShopsAnswers.ts';
import { contentOf, MercariShopsRefusal } from './mercariShopsRules.ts';

type InquiryMessage = {
  readonly id: string;
  readonly body: string;
  readonly isOfSeller: boolean;
  readonly sentAt: Date;
};

type Inquiry = {
  readonly inquiryId: string;
  readonly buyerName: string;
  /** Oldest first. */
  readonly messages: readonly InquiryMessage[];
  readonly target: object;
  readonly reply: (account: SellerAccount, message: InquiryMessage) => void;
};

/** What buyers ask about a product, and what they write in an order. Latest first. */
function inquiriesOf(
  records: SellerRecords,
  assetUrlOf: (assetId: string) => string,
): readonly Inquiry[] {
  const aboutProducts = records.listings.map((listing): Inquiry => {
    const { comments, externalItemId, title } = listing;
    const assets = contentOf(listing).assetIds.map((id) => ({ id, imageUrl: assetUrlOf(id) }));
    return {
      inquiryId: `inquiry-product-${externalItemId}`,
      buyerName: comments.find(({ isWrittenBySeller }) => !isWrittenBySeller)?.writerName ?? '',
      messages: comments.map(({ body, externalCommentId, isWrittenBySeller, postedAt }) => ({
        id: externalCommentId,
        body,
        isOfSeller: isWrittenBySeller,
        sentAt: postedAt,
      })),
      target: { productId: externalItemId, product: { id: externalItemId, name: title, assets } },
      reply: (account, { body, id, sentAt }) => {
        const comment = {
          externalCommentId: id,
          body,
          isWrittenBySeller: true,
          writerName: account.displayName,
          postedAt: sentAt,
        };
        account.changeListing(externalItemId, { comments: [...comments, comment] });
      },
    };
  });
  const aboutOrders = records.trades.map((trade): Inquiry => {
    const { buyerName, externalSaleId, messages } = trade;
    return {
      inquiryId: `inquiry-order-${externalSaleId}`,
      buyerName,
      messages: messages.map(({ body, externalMessageId, isSentBySeller, sentAt }) => ({
        id: externalMessageId,
        body,
        isOfSeller: isSentBySeller,
        sentAt,
      })),
      target: { order: orderOf(trade, records, assetUrlOf) },
      reply: (account, { body, id, sentAt }) => {
        const message = { externalMessageId: id, body, isSentBySeller: true, sentAt };
        account.changeTrade(externalSaleId, { messages: [...messages, message] });
      },
    };
  });
  return [...aboutProducts, ...aboutOrders]
    .filter(({ messages }) => messages.length > 0)
    .sort((one, other) => lastActivityOf(other) - lastActivityOf(one));
}

const lastActivityOf = ({ messages }: Inquiry): number => messages.at(-1)?.sentAt.getTime() ?? 0;

export function inquiryListOf(
  records: SellerRecords,
  position: PagePosition,
  assetUrlOf: (assetId: string) => string,
): object {
  const inquiries = inquiriesOf(records, assetUrlOf);
  const idOf = ({ inquiryId }: Inquiry) => inquiryId;
  return connectionOf(inquiries, position, idOf, (inquiry) => {
    const last = inquiry.messages.at(-1);
    return (
      (last && {
        id: inquiry.inquiryId,
        lastActivityAt: secondsOf(last.sentAt),
        lastMessage: { id: last.id, body: last.body, sentAt: secondsOf(last.sentAt) },
        customer: { nickname: inquiry.buyerName },
        target: inquiry.target,
      }) ??
      null
    );
  });
}

/** Of one inquiry of the shop. */
export class InquiryThread {
  readonly #shopName: string;
  readonly #inquiry: Inquiry;

  constructor(
    { displayName, records }: SellerAccount,
    inquiryId: string,
    assetUrlOf: (assetId: string) => string,
  ) {
    this.#shopName = displayName;
    const inquiry = inquiriesOf(records, assetUrlOf).find((one) => one.inquiryId === inquiryId);
    if (!inquiry) throw new MercariShopsRefusal('NOT_FOUND: inquiry not found');
    this.#inquiry = inquiry;
  }

  page(position: PagePosition): object {
    const newestFirst = this.#inquiry.messages.toReversed();
    return connectionOf(
      newestFirst,
      position,
      ({ id }) => id,
      (one) => this.#answerOf(one),
    );
  }

  about(): object {
    return { id: this.#inquiry.inquiryId, target: this.#inquiry.target };
  }

  reply(account: SellerAccount, body: string, sentAt: Date): object {
    const message = { id: newDigits(9), body, isOfSeller: true, sentAt };
    this.#inquiry.reply(account, message);
    return { inquiryMessage: this.#answerOf(message), inquiry: { id: this.#inquiry.inquiryId } };
  }

  #answerOf({ body, id, isOfSeller, sentAt }: InquiryMessage): object {
    return {
      id,
      inquiryId: this.#inquiry.inquiryId,
      body,
      from: isOfSeller ? 'MESSAGE_FROM_SELLER' : 'MESSAGE_FROM_BUYER',
      sentAt: secondsOf(sentAt),
      buyerUserInfo: isOfSeller ? null : { nickname: this.#inquiry.buyerName },
      staff: isOfSeller ? { displayName: this.#shopName } : null,
    };
  }
}
