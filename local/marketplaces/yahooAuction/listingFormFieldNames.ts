export const IMAGE_SLOTS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;

export const SHIP_METHODS = [
  'is_yahuneko_taqbin_ship',
  'is_yahuneko_taqbin_compact_ship',
  'is_yahuneko_nekoposu_ship',
  'is_jp_yupack_official_ship',
  'is_jp_yupacket_official_ship',
  'is_jp_yupacket_post_mini_official_ship',
  'is_jp_yupacket_plus_official_ship',
  'is_other_ship',
] as const;

const FRAME = `aID oldAID mode category md5 .crumb user_type tos isDraftChecked saveIndex info01 info02
  info03 appraisal_info appraisal_select isY2S y2sPattern listing_type y2s_product_id y2s_department
  y2s_category_id y2s_sub_category_id y2s_brand_id y2s_tmpType y2s_tmpAucBrandId y2s_tmpSize
  isSodaAppraisalTarget appraisal_code submitTipsDisp fnavi fleamarket nonpremium pagetype anchorPos
  Duration ypmOK Quantity minBidRating badRatingRatio AutoExtension CloseEarly ClosingTime draftIndex
  auc_draft_title0 idx thumbNail`;

const CONTENT = `auction_server uploadserver ImageCntMax ypoint encode Title catalog_id catalog_jan_code
  catalog_name catalog_brand_id productSearchTitle submit_maker_brand_id brand_line_id
  is_appraisal_brand has_shrink is_shrink_required_for_appraisal item_segment_id item_spec_size_id
  item_spec_size_type istatus box_condition wrapping_paper_condition accessories retpolicy
  submit_description Description Description_rte Description_rte_work Description_plain
  Description_plain_work`;

const SHIPPING = `shiptime loc_cd shipping shippinginput shipping_dummy itemsize itemweight shipname1
  shipfee1 shipmethod_dummy shipschedule`;

const CLOSING_AND_PRICE = `ClosingYMD submitUnixtime tmpClosingYMD tmpClosingTime salesmode StartPrice
  BidOrBuyPrice ppayreg`;

/** A browser posts them all, the empty ones too. */
export const LISTING_FORM_FIELD_NAMES: readonly string[] = [
  ...[FRAME, CONTENT, SHIPPING, CLOSING_AND_PRICE].flatMap((names) => names.split(/\s+/)),
  ...IMAGE_SLOTS.flatMap((slot) =>
    ['image_comment', 'ImageFullPath', 'ImageWidth', 'ImageHeight'].map((name) => name + slot),
  ),
  ...SHIP_METHODS,
];
