/** For entries that only a fault of Selvio itself can cause. */
export const PROGRAM_FAULT_CUSTOMER_GUIDE =
  '未確定: お客様の画面の文は、フリマの操作の失敗を画面に出す段で決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と、操作したフリマと、起きた日時を聞いて開発に渡す';

/** For entries caused by a marketplace that no longer answers as it did. */
export const CHANGED_PAGE_CUSTOMER_GUIDE =
  '未確定: お客様の画面の文は、フリマの操作の失敗を画面に出す段で決める。フリマの画面や仕組みが変わった見込みが高く、お客様に直してもらうことは無い。エラー番号と、操作したフリマと、起きた日時を聞いて開発に渡す（開発は記録の応答の本文で、フリマが変えた所を確かめる）';
