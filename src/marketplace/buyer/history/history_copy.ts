import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';
import { orderCopy } from '../checkout/order_copy';

export const expensePresentationText = copyTable({
  expenses: ['Expenses', 'Расходы', 'Хароҷот', 'Gastos', 'Xarajatlar'],
  history: ['History', 'История', 'Таърих', 'Historial', 'Tarix'],
  openOrder: [
    'Open an order for its expense details and settlement state.',
    'Откройте заказ, чтобы увидеть расходы и состояние расчётов.',
    'Барои дидани хароҷот ва ҳолати ҳисоббаробаркунӣ фармоишро кушоед.',
    'Abre un pedido para ver sus gastos y el estado de los pagos.',
    'Xarajatlar va hisob-kitob holatini ko‘rish uchun buyurtmani oching.',
  ],
  goodsAndServices: [
    'Goods and agreed services',
    'Товары и согласованные услуги',
    'Молҳо ва хизматҳои мувофиқашуда',
    'Productos y servicios acordados',
    'Tovarlar va kelishilgan xizmatlar',
  ],
  goodsDetails: [
    'Goods details',
    'Подробно о товарах',
    'Тафсилоти молҳо',
    'Detalle de los productos',
    'Tovar tafsilotlari',
  ],
  orderCost: ['Order cost', 'Стоимость заказа', 'Арзиши фармоиш', 'Costo del pedido', 'Buyurtma narxi'],
  settlementApart: [
    'Settlement is separate',
    'Расчёты ведутся отдельно',
    'Ҳисоббаробаркунӣ ҷудогона аст',
    'El pago va por separado',
    'Hisob-kitob alohida',
  ],
  receivingIsNoPayment: [
    'Receiving goods does not confirm payment.',
    'Получение товаров не подтверждает оплату.',
    'Қабули молҳо пардохтро тасдиқ намекунад.',
    'Recibir los productos no confirma el pago.',
    'Tovarni olish to‘lovni tasdiqlamaydi.',
  ],
  openSettlement: [
    'Open settlement',
    'Открыть расчёты',
    'Кушодани ҳисоббаробаркунӣ',
    'Abrir pagos',
    'Hisob-kitobni ochish',
  ],
  expenseDetails: [
    'Expense details',
    'Подробно о расходах',
    'Тафсилоти хароҷот',
    'Detalle de gastos',
    'Xarajat tafsilotlari',
  ],
  orders: ['Orders', 'Заказы', 'Фармоишҳо', 'Pedidos', 'Buyurtmalar'],
  orderExpenses: [
    'Order expenses',
    'Расходы по заказу',
    'Хароҷоти фармоиш',
    'Gastos del pedido',
    'Buyurtma xarajatlari',
  ],
});

export const historyText = copyTable({
  collected: [
    'Goods and collection',
    'Товары и сборка',
    'Молҳо ва ҷамъоварӣ',
    'Productos y recolección',
    'Tovarlar va yig‘ish',
  ],
  paused: [
    'Delivery is paused',
    'Доставка приостановлена',
    'Расонидан боздошта шуд',
    'La entrega está en pausa',
    'Yetkazish to‘xtatib turilgan',
  ],
  changed: [
    'Payment conditions have changed.',
    'Условия оплаты изменились.',
    'Шартҳои пардохт тағйир ёфтанд.',
    'Las condiciones de pago cambiaron.',
    'To‘lov shartlari o‘zgardi.',
  ],
  saved: [
    'Your goods and order are saved.',
    'Ваши товары и заказ сохранены.',
    'Молҳо ва фармоиши шумо нигоҳ дошта шуданд.',
    'Tus productos y tu pedido están guardados.',
    'Tovarlaringiz va buyurtmangiz saqlangan.',
  ],
  oldDelivery: [
    'Delivery under previous conditions',
    'Доставка на прежних условиях',
    'Расонидан бо шартҳои пешина',
    'Entrega con las condiciones anteriores',
    'Avvalgi shartlar bo‘yicha yetkazish',
  ],
  unavailable: [
    'You can view the saved order details. Continuing delivery is currently unavailable.',
    'Можно посмотреть детали сохранённого заказа. Продолжить доставку сейчас нельзя.',
    'Шумо тафсилоти фармоиши сабтшударо дида метавонед. Идомаи расонидан ҳоло имконнопазир аст.',
    'Puedes ver los detalles del pedido guardado. Por ahora no se puede continuar con la entrega.',
    'Saqlangan buyurtma tafsilotlarini ko‘rishingiz mumkin. Hozircha yetkazishni davom ettirib bo‘lmaydi.',
  ],
  open: ['Open order', 'Открыть заказ', 'Кушодани фармоиш', 'Abrir pedido', 'Buyurtmani ochish'],
  agreed: [
    'Previously agreed',
    'Согласовано ранее',
    'Қаблан мувофиқашуда',
    'Acordado anteriormente',
    'Avval kelishilgan',
  ],
});

export const buyerSavedOrderText = (language: AppLanguage, key: 'open' | 'title'): string =>
  key === 'open' ? historyText(language, 'open') : orderCopy(language, 'paymentConditions');
