import { z } from 'zod';
import { type PlatformCode, platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { PLATFORMS } from './platforms.ts';

const salesListKind = z.enum(['ACTIVE', 'HISTORY']);
type SalesListKind = z.infer<typeof salesListKind>;
const inboxListKind = z.enum(['INBOX', 'NOTICE']);

type Declaration = {
  /** Where it shows the seller what was sold. */
  readonly salesLists: readonly SalesListKind[];
  /** A sale moves there from ACTIVE when its trade is done, and nothing else tells of the end. */
  readonly isHistoryOfDoneTrades: boolean;
  /** Where buyers' wishes to buy several things together arrive. */
  readonly inboxLists: readonly z.infer<typeof inboxListKind>[];
  readonly categoryAttributeMaster:
    | 'mercari_attributes'
    | 'yahoo_furima_specs'
    | 'rakuma_sizes'
    | null;
  readonly canSendTradeMessages: boolean;
  /** Null where nobody can comment on a listing. */
  readonly maxPublicCommentLength: number | null;
};

const TRADE_MESSAGES_ONLY = { canSendTradeMessages: true, maxPublicCommentLength: null };

const DECLARATIONS: Readonly<Record<PlatformCode, Declaration>> = {
  MERCARI: {
    salesLists: ['ACTIVE', 'HISTORY'],
    isHistoryOfDoneTrades: true,
    inboxLists: ['NOTICE'],
    categoryAttributeMaster: 'mercari_attributes',
    canSendTradeMessages: true,
    maxPublicCommentLength: 1000,
  },
  MERCARI_SHOPS: {
    salesLists: ['ACTIVE', 'HISTORY'],
    isHistoryOfDoneTrades: false,
    inboxLists: [],
    categoryAttributeMaster: null,
    canSendTradeMessages: false,
    maxPublicCommentLength: null,
  },
  RAKUMA: {
    salesLists: ['ACTIVE', 'HISTORY'],
    isHistoryOfDoneTrades: true,
    inboxLists: [],
    categoryAttributeMaster: 'rakuma_sizes',
    ...TRADE_MESSAGES_ONLY,
  },
  YAHOO_AUCTION: {
    salesLists: ['HISTORY'],
    isHistoryOfDoneTrades: false,
    inboxLists: [],
    categoryAttributeMaster: null,
    ...TRADE_MESSAGES_ONLY,
  },
  YAHOO_FURIMA: {
    salesLists: ['HISTORY'],
    isHistoryOfDoneTrades: false,
    inboxLists: [],
    categoryAttributeMaster: 'yahoo_furima_specs',
    ...TRADE_MESSAGES_ONLY,
  },
};

/** Null where nobody can comment on a listing. */
export function maxPublicCommentLengthOf(code: PlatformCode): number | null {
  return DECLARATIONS[code].maxPublicCommentLength;
}

export function isListOfDoneTrades(code: PlatformCode, listKind: SalesListKind): boolean {
  return listKind === 'HISTORY' && DECLARATIONS[code].isHistoryOfDoneTrades;
}

type LoginProvider = {
  readonly code: string;
  readonly representative: PlatformCode;
  readonly platformCodes: readonly PlatformCode[];
};

/** Marketplaces that are logged in to together. */
export const LOGIN_PROVIDERS: readonly LoginProvider[] = [
  { code: 'MERCARI', representative: 'MERCARI', platformCodes: ['MERCARI'] },
  { code: 'MERCARI_SHOPS', representative: 'MERCARI_SHOPS', platformCodes: ['MERCARI_SHOPS'] },
  { code: 'RAKUMA', representative: 'RAKUMA', platformCodes: ['RAKUMA'] },
  {
    code: 'YAHOO',
    representative: 'YAHOO_FURIMA',
    platformCodes: ['YAHOO_AUCTION', 'YAHOO_FURIMA'],
  },
];

/** What a client has to know of the marketplaces before it can work with them. */
export const declarationRoutes: readonly Route[] = [
  route(
    'GET api/platforms/',
    {
      answer: {
        platforms: z.array(
          z.strictObject({
            platform_code: platformCode,
            platform_name: z.string(),
            requires_login_for_category_inference: z.boolean().nullable(),
            inbox_list_kinds_to_read: z.array(inboxListKind),
            category_attribute_master_name: z.string().nullable(),
            can_send_trade_messages: z.boolean(),
            max_public_comment_length: z.int().optional(),
          }),
        ),
      },
    },
    () => ({
      platforms: platformCode.options.map((code) => ({
        platform_code: code,
        platform_name: PLATFORMS[code].name,
        requires_login_for_category_inference:
          PLATFORMS[code].categoryInferenceKind === 'NONE' ? null : true,
        inbox_list_kinds_to_read: [...DECLARATIONS[code].inboxLists],
        category_attribute_master_name: DECLARATIONS[code].categoryAttributeMaster,
        can_send_trade_messages: DECLARATIONS[code].canSendTradeMessages,
        max_public_comment_length: DECLARATIONS[code].maxPublicCommentLength ?? undefined,
      })),
    }),
  ),

  route(
    'GET api/sales-list-specs/',
    {
      answer: {
        sales_list_specs: z.array(
          z.strictObject({ platform_code: platformCode, list_kind: salesListKind }),
        ),
      },
    },
    () => ({
      sales_list_specs: platformCode.options.flatMap((code) =>
        DECLARATIONS[code].salesLists.map((kind) => ({ platform_code: code, list_kind: kind })),
      ),
    }),
  ),

  route(
    'GET api/login-providers/',
    {
      answer: {
        login_providers: z.array(
          z.strictObject({
            login_provider_code: z.string(),
            representative_platform_code: platformCode,
            platform_codes: z.array(platformCode),
          }),
        ),
      },
    },
    () => ({
      login_providers: LOGIN_PROVIDERS.map(({ code, platformCodes, representative }) => ({
        login_provider_code: code,
        representative_platform_code: representative,
        platform_codes: [...platformCodes],
      })),
    }),
  ),
];
