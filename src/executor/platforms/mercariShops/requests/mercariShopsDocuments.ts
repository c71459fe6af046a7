import { MercariShopsEndpoint } from './mercariShopsEndpoint.ts';

const object = (head: string, ...fields: readonly string[]): string =>
  `${head} { ${fields.join(' ')} __typename }`;

const PAGE_INFO = object('pageInfo', 'hasNextPage', 'endCursor');
const ID = object('', 'id').trim();

const mutationArguments = (inputName: string): string =>
  `(${inputName}: $input, idempotencyKeySeed: $idempotencyKeySeed)`;

const query = (endpoint: MercariShopsEndpoint, variables: string, selection: string): string =>
  `query ${endpoint}${variables && `(${variables})`} { ${selection} }`;

const mutation = (endpoint: MercariShopsEndpoint, inputType: string, selection: string): string =>
  `mutation ${endpoint}($input: ${inputType}!, $idempotencyKeySeed: Float!) { ${selection} }`;

const shopProducts = (...nodeFields: readonly string[]): string =>
  query(
    MercariShopsEndpoint.SELLER_SHOP_PRODUCTS_PAGE,
    '$shopId: String!, $cursor: String, $first: Int, $productStockCondition: ProductStockCondition, $itemStatus: [ProductStatusId!]',
    object(
      'shopProducts(after: $cursor, first: $first, shopId: $shopId, productStockCondition: $productStockCondition, status: $itemStatus)',
      PAGE_INFO,
      object('edges', object('node', ...nodeFields)),
    ),
  );

const PRODUCT_FIELDS: readonly string[] = [
  ...['id', 'snapshotId', 'name', 'description', 'price'],
  `shop ${ID}`,
  object('currentDualPrice', 'originalPrice'),
  `status ${ID}`,
  `condition ${ID}`,
  `brands ${ID}`,
  object('categories', object('category', 'id', 'name')),
  object('thumbnails', 'id', 'imageUrl(options: { presets: [XLarge] })'),
  `shippingFromState ${ID}`,
  `shippingDurationType ${ID}`,
  `shippingMethodType ${ID}`,
  `shippingPayerType ${ID}`,
  object(
    'mercaribinForBusinessSetting',
    'id',
    `mercaribinForBusinessCoolType ${ID}`,
    `mercaribinForBusinessShippingFeeType ${ID}`,
  ),
  object(
    'variants',
    ...['id', 'name', 'quantity', 'stockSnapshotId', 'skuCode', 'janCode'],
    object('optionTypes', 'id', `options ${ID}`),
    object(
      'attributes',
      ...['id', 'title', 'required', 'type', 'flags'],
      object('options', 'id', 'title', 'legacyId'),
      'inputValue',
    ),
  ),
];

const INQUIRY_MESSAGE_FIELDS: readonly string[] = [
  ...['id', 'inquiryId', 'body', 'from', 'sentAt'],
  object('buyerUserInfo', 'nickname'),
  object('staff', 'displayName'),
];
const SMALL_ASSET_FIELDS: readonly string[] = ['id', 'imageUrl(options: { presets: [Small] })'];

/** Each names its operation as its endpoint is named. */
export const MERCARI_SHOPS_DOCUMENTS = {
  ownShops: query(
    MercariShopsEndpoint.OWN_SHOPS,
    '',
    object(
      'ownShops',
      ...['id', 'shopStatus', 'businessKind', 'applicationComprehensiveStatus'],
      ...['isSellingRestricted', 'permissions', 'name'],
    ),
  ),
  productBrands: [
    query(MercariShopsEndpoint.BRANDS, '', object('productBrands', '...ProductBrandMaster')),
    object(
      'fragment ProductBrandMaster on ProductBrandMaster',
      ...['id', 'nameJa', 'nameEn', 'nameKana', 'mercariBrandId'],
    ),
  ].join(' '),
  shopOrders: query(
    MercariShopsEndpoint.SHOP_ORDERS_PAGE,
    '$shopId: String!, $statuses: [OrderStatus!]!, $cursor: String, $first: Int, $orderBy: OrderBy, $orderType: OrderOrderType',
    object(
      'orders(shopId: $shopId, statuses: $statuses, after: $cursor, first: $first, orderBy: $orderBy, orderType: $orderType)',
      PAGE_INFO,
      object(
        'edges',
        object(
          'node',
          ...['id', 'displayId', 'openedAt', 'status', 'totalPrice'],
          object(
            'shippingSegments',
            object('orderProducts', 'productId', 'quantity', object('variant', 'id', 'name')),
          ),
          object('orderProducts', 'lineId'),
        ),
      ),
    ),
  ),
  orderLines: query(
    MercariShopsEndpoint.SHOP_ORDER_PAGE,
    '$id: String!',
    object(
      'order(id: $id)',
      'id',
      object('orderProducts', 'lineId', 'productId', `variant ${ID}`, 'price', 'quantity'),
    ),
  ),
  orderState: query(
    MercariShopsEndpoint.SHOP_ORDER_PAGE,
    '$id: String!',
    object('order(id: $id)', 'id', 'displayId', 'status'),
  ),
  ownProducts: shopProducts('id', 'name', 'createdAt'),
  listedProducts: shopProducts(
    ...['id', 'name', 'price', 'likesCount', 'viewCount'],
    `variants ${ID}`,
    `status ${ID}`,
    object('thumbnails', 'id', 'imageUrl(options: { presets: [Small] })'),
    object('currentDualPrice', 'originalPrice'),
    'createdAt',
  ),
  product: query(
    MercariShopsEndpoint.EDIT_PRODUCT_PAGE,
    '$id: String!',
    object('shopProduct(id: $id)', object('... on Product', ...PRODUCT_FIELDS)),
  ),
  categoryAttributes: query(
    MercariShopsEndpoint.PRODUCT_CATEGORY_ATTRIBUTES,
    '$input: CategoryAttributesInput!',
    object(
      'categoryAttributes(CategoryAttributesInput: $input)',
      ...['id', 'title', 'required', 'flags', 'attributeType'],
      object('attributeOptions', 'id', 'title', 'legacyId'),
    ),
  ),
  imageAsset: `mutation ${MercariShopsEndpoint.CREATE_IMAGE_ASSET}($input: CreateAssetInput!) { ${object('createImageAsset(input: $input)', 'id', 'contentType')} }`,
  productDraft: mutation(
    MercariShopsEndpoint.CREATE_PRODUCT_DRAFT,
    'CreateProductDraftInput',
    `createProductDraft${mutationArguments('createProductDraftInput')} ${ID}`,
  ),
  productCreation: mutation(
    MercariShopsEndpoint.CREATE_PRODUCT,
    'CreateProductInput',
    `createProduct${mutationArguments('createProductInput')} ${ID}`,
  ),
  productUpdate: mutation(
    MercariShopsEndpoint.UPDATE_PRODUCT_V2,
    'UpdateProductInput',
    object(
      `updateProductV2${mutationArguments('updateProductInput')}`,
      ...['id', 'name', 'price', `status ${ID}`, 'inStock', 'updatedAt'],
      object('variants', 'id', 'name', 'quantity', 'stockSnapshotId'),
    ),
  ),
  productDeletion: mutation(
    MercariShopsEndpoint.UPDATE_PRODUCT_STATUS,
    'UpdateProductStatusInput',
    `updateProductStatus${mutationArguments('updateProductStatusInput')}`,
  ),
  shopInquiries: query(
    MercariShopsEndpoint.LIST_SHOP_INQUIRIES,
    '$shopId: String!, $first: Int, $after: String, $filter: ListShopInquiriesFilter',
    object(
      'listShopInquiries(shopId: $shopId, first: $first, after: $after, filter: $filter)',
      PAGE_INFO,
      object(
        'edges',
        object(
          'node',
          ...['id', 'lastActivityAt'],
          object('lastMessage', 'id', 'body', 'sentAt'),
          object('customer', 'nickname'),
          object(
            'target',
            object('... on InquiryTargetShop', 'shopId'),
            object('... on InquiryTargetProduct', 'productId'),
            object('... on InquiryTargetOrder', `order ${ID}`),
          ),
        ),
      ),
    ),
  ),
  inquiryMessages: query(
    MercariShopsEndpoint.INQUIRY_MESSAGES,
    '$inquiryId: String!, $after: String',
    object(
      'inquiryMessages(inquiryId: $inquiryId, after: $after)',
      object('edges', object('node', ...INQUIRY_MESSAGE_FIELDS)),
      PAGE_INFO,
    ),
  ),
  shopInquiry: query(
    MercariShopsEndpoint.SHOP_INQUIRY_PAGE,
    '$input: InquiryInput!',
    object(
      'inquiry(input: $input)',
      'id',
      object(
        'target',
        object(
          '... on InquiryTargetProduct',
          'productId',
          object('product', 'id', 'name', object('assets', ...SMALL_ASSET_FIELDS)),
        ),
        object(
          '... on InquiryTargetOrder',
          object(
            'order',
            'id',
            object(
              'orderProducts',
              ...['name', 'productId', 'price', 'quantity'],
              object('asset', ...SMALL_ASSET_FIELDS),
            ),
          ),
        ),
      ),
    ),
  ),
  inquiryReply: mutation(
    MercariShopsEndpoint.CREATE_INQUIRY_MESSAGE,
    'CreateInquiryMessageInput',
    object(
      `createInquiryMessage${mutationArguments('input')}`,
      object('inquiryMessage', ...INQUIRY_MESSAGE_FIELDS),
      `inquiry ${ID}`,
    ),
  ),
  ownBusiness: query(
    MercariShopsEndpoint.OWN_SHOPS,
    '',
    object('ownShops', 'id', `business ${ID}`),
  ),
  salesReportCreation: `mutation ${MercariShopsEndpoint.CREATE_BUSINESS_SALES_REPORT}($businessId: String!, $shopIds: [String!]!, $fromDate: String!, $toDate: String!) { ${object('createBusinessSalesReport(businessId: $businessId, shopIds: $shopIds, fromDate: $fromDate, toDate: $toDate)', 'id', 'expiredAt', 'status', 'fromDate', 'toDate')} }`,
  encodedSalesReport: query(
    MercariShopsEndpoint.ENCODED_SALES_REPORT,
    '$id: String!, $encoding: Encoding!',
    'encodedSalesreport(id: $id, encoding: $encoding)',
  ),
} as const;
