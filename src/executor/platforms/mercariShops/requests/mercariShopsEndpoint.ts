export const MERCARI_SHOPS_PLATFORM_CODE = 'MERCARI_SHOPS';

/** The names of the GraphQL operations, and one plain path. */
export enum MercariShopsEndpoint {
  OWN_SHOPS = 'OwnShops',
  SHOP_ORDERS_PAGE = 'ShopOrdersPage',
  SHOP_ORDER_PAGE = 'ShopOrderPage',
  EDIT_PRODUCT_PAGE = 'EditProductPage',
  SELLER_SHOP_PRODUCTS_PAGE = 'SellerShopProductsPage',
  PRODUCT_CATEGORY_ATTRIBUTES = 'ProductCategoryAttributes',
  CREATE_IMAGE_ASSET = 'CreateImageAsset',
  CREATE_PRODUCT_DRAFT = 'CreateProductDraft',
  PRODUCT_CONTENT_VALIDATION = 'ValidateProductInfo',
  CREATE_PRODUCT = 'CreateProduct',
  UPDATE_PRODUCT_V2 = 'UpdateProductV2',
  UPDATE_PRODUCT_STATUS = 'UpdateProductStatus',
  TOKEN_REFRESH = 'auth/token/refresh',
  CREATE_BUSINESS_SALES_REPORT = 'CreateBusinessSalesReport',
  ENCODED_SALES_REPORT = 'EncodedSalesreport',
  BRANDS = 'Brands',
  LIST_SHOP_INQUIRIES = 'ListShopInquiries',
  INQUIRY_MESSAGES = 'InquiryMessages',
  SHOP_INQUIRY_PAGE = 'ShopInquiryPage',
  CREATE_INQUIRY_MESSAGE = 'CreateInquiryMessage',
}
