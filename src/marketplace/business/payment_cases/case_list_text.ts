/*
 * Gives the texts for a list of payment clarifications. The title is borrowed from the buyer's
 * recovery texts, so both places use the same wording, and the rest is a table of its own.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { caseText } from '../../buyer/payment/recovery_case_text';
import { copyTable } from '../../ui_kit/copy/copy_table';

export const paymentRecoveryTitle = (language: AppLanguage): string => caseText(language, 'question');

/**
 * The position in a row decides the language: English, Russian, Tajik, Spanish, Uzbek. Each row
 * needs all five in this order, because a swapped or skipped entry would show one language's text
 * to readers of another.
 */
export const caseListText = copyTable({
  open: [
    'Open payment clarification',
    'Открыть уточнение оплаты',
    'Кушодани аниқкунии пардохт',
    'Abrir aclaración del pago',
    'To‘lov aniqlashtiruvini ochish',
  ],
  previous: ['Previous page', 'Предыдущая страница', 'Саҳифаи пешина', 'Página anterior', 'Oldingi sahifa'],
  next: ['Next page', 'Следующая страница', 'Саҳифаи навбатӣ', 'Página siguiente', 'Keyingi sahifa'],
  empty: [
    'No payment clarification on this page.',
    'На этой странице нет уточнений оплаты.',
    'Дар ин саҳифа аниқкунии пардохт нест.',
    'No hay aclaraciones de pago en esta página.',
    'Bu sahifada to‘lov aniqlashtiruvi yo‘q.',
  ],
  checkFirst: [
    'Check the payment status before paying again.',
    'Проверьте статус оплаты, прежде чем платить снова.',
    'Пеш аз пардохти дубора ҳолати пардохтро санҷед.',
    'Revisa el estado del pago antes de volver a pagar.',
    'Qayta to‘lashdan oldin to‘lov holatini tekshiring.',
  ],
});
