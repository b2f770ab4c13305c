/*
 * Holds the wording for meetings and handoffs by code in five languages, and turns it into lookup
 * functions. Every row gives one message in the order English, Russian, Tajik, Spanish, Uzbek, and
 * position alone tells the languages apart. `copyTable` makes a function for each table, which is
 * called with a language and the key of a row; `scanText` stands on top of two of them and picks
 * by the purpose of the code. The tables are constants, so lookups share no changing state and may
 * come in any order.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Strings swapped within a row would still be valid strings, so check the order by reading when a
 * row is added. The rows `code` and `manual` promise six digits, which has to agree with
 * `isSixDigits`. `pendingMoney` tells people not to pay again because the money has already
 * changed hands and only the code is outstanding; a translation must not lose that half. Uzbek
 * words are written with curly marks, as in `so‘rash` and `noma’lum`; a straight apostrophe would
 * end the single-quoted string.
 */
const HANDOFF_PROTOCOL_TEXT = {
  title: [
    'Meeting and handoff',
    'Встреча и передача',
    'Вохӯрӣ ва супоридан',
    'Encuentro y entrega',
    'Uchrashuv va topshirish',
  ],
  pair: [
    'Assigned pair verified',
    'Назначенная пара подтверждена',
    'Ҷуфти таъиншуда тасдиқ шуд',
    'Pareja asignada verificada',
    'Tayinlangan juftlik tasdiqlandi',
  ],
  visual: [
    'I see this assigned person',
    'Я вижу назначенного человека',
    'Ман шахси таъиншударо мебинам',
    'Veo a la persona asignada',
    'Tayinlangan odamni ko‘rib turibman',
  ],
  wrong: [
    'A different person arrived',
    'Пришёл другой человек',
    'Шахси дигар омад',
    'Llegó otra persona',
    'Boshqa odam keldi',
  ],
  issuePair: [
    'Request meeting code',
    'Запросить код встречи',
    'Дархости рамзи вохӯрӣ',
    'Solicitar el código del encuentro',
    'Uchrashuv kodini so‘rash',
  ],
  show: [
    'Show my private code',
    'Показать мой личный код',
    'Нишон додани рамзи шахсии ман',
    'Mostrar mi código privado',
    'Shaxsiy kodimni ko‘rsatish',
  ],
  hide: ['Hide code', 'Скрыть код', 'Пинҳон кардани рамз', 'Ocultar el código', 'Kodni yashirish'],
  verify: [
    'Verify meeting code',
    'Проверить код встречи',
    'Санҷиши рамзи вохӯрӣ',
    'Verificar el código del encuentro',
    'Uchrashuv kodini tekshirish',
  ],
  code: ['Six-digit code', 'Шестизначный код', 'Рамзи шашрақама', 'Código de seis dígitos', 'Olti xonali kod'],
  scan: [
    'Scan receipt QR',
    'Сканировать QR получения',
    'Скан кардани QR-и қабул',
    'Escanear el QR de recepción',
    'Qabul QR kodini skanerlash',
  ],
  close: ['Close camera', 'Закрыть камеру', 'Пӯшидани камера', 'Cerrar la cámara', 'Kamerani yopish'],
  permission: ['Allow camera', 'Разрешить камеру', 'Иҷозат ба камера', 'Permitir la cámara', 'Kameraga ruxsat berish'],
  manual: [
    'Camera is optional. Enter the six-digit code manually.',
    'Камера не обязательна. Введите шестизначный код вручную.',
    'Камера ҳатмӣ нест. Рамзи шашрақамаро дастӣ ворид кунед.',
    'La cámara es opcional. Escribe el código de seis dígitos.',
    'Kamera shart emas. Olti xonali kodni qo‘lda kiriting.',
  ],
  invalid: [
    'This code does not match the purpose or current operation.',
    'Этот код не подходит для текущей операции.',
    'Ин рамз ба амали ҷорӣ мувофиқ нест.',
    'Este código no corresponde a la operación actual.',
    'Bu kod joriy amalga mos kelmaydi.',
  ],
  expired: [
    'The code expired. The showing participant can request a new code.',
    'Срок кода истёк. Тот, кто его показывает, может запросить новый.',
    'Муҳлати рамз гузашт. Нишондиҳанда метавонад рамзи нав дархост кунад.',
    'El código venció. Quien lo muestra puede solicitar uno nuevo.',
    'Kod muddati tugadi. Uni ko‘rsatuvchi yangisini so‘rashi mumkin.',
  ],
  unknown: [
    'Result unknown. Read the original operation before continuing.',
    'Результат неизвестен. Прежде чем продолжить, проверьте исходную операцию.',
    'Натиҷа маълум нест. Пеш аз идома амали аввалро санҷед.',
    'Se desconoce el resultado. Consulta la operación original antes de continuar.',
    'Natija noma’lum. Davom etishdan oldin dastlabki amalni tekshiring.',
  ],
  recover: [
    'Read original result',
    'Проверить исходный результат',
    'Санҷиши натиҷаи аввал',
    'Consultar el resultado original',
    'Dastlabki natijani tekshirish',
  ],
  money: ['Money receipt', 'Получение денег', 'Қабули пул', 'Recepción del dinero', 'Pulni qabul qilish'],
  goods: ['Package receipt', 'Получение пакетов', 'Қабули бастаҳо', 'Recepción de paquetes', 'Paketlarni qabul qilish'],
  received: [
    'Actual amount received',
    'Фактически полученная сумма',
    'Маблағи воқеан гирифташуда',
    'Monto realmente recibido',
    'Haqiqatda olingan summa',
  ],
  attestGoods: [
    'I received these selected packages',
    'Выбранные пакеты у меня',
    'Ман бастаҳои интихобшударо гирифтам',
    'Recibí los paquetes seleccionados',
    'Tanlangan paketlarni oldim',
  ],
  verifyGoods: [
    'Verify package receipt',
    'Подтвердить получение пакетов',
    'Тасдиқи қабули бастаҳо',
    'Verificar la recepción de paquetes',
    'Paketlar qabulini tasdiqlash',
  ],
  verifyMoney: [
    'Verify money receipt',
    'Подтвердить получение денег',
    'Тасдиқи қабули пул',
    'Verificar la recepción del dinero',
    'Pul qabulini tasdiqlash',
  ],
  pendingMoney: [
    'Money received; code confirmation is pending. Do not pay again.',
    'Деньги получены, ждём подтверждения кодом. Не платите повторно.',
    'Пул гирифта шуд, тасдиқ бо рамз дар интизор аст. Дубора пардохт накунед.',
    'Dinero recibido; falta confirmar el código. No vuelvas a pagar.',
    'Pul olindi, kod bilan tasdiqlash kutilmoqda. Qayta to‘lamang.',
  ],
  pendingGoods: [
    'Package receipt is pending. Money and custody have separate states.',
    'Получение пакетов ещё не подтверждено. Деньги и товары учитываются отдельно.',
    'Қабули бастаҳо ҳанӯз тасдиқ нашудааст. Пул ва мол алоҳида ба ҳисоб гирифта мешаванд.',
    'Falta confirmar la recepción de paquetes. El dinero y la custodia se registran por separado.',
    'Paketlar qabuli hali tasdiqlanmagan. Pul va mahsulot alohida hisobga olinadi.',
  ],
  separate: [
    'Codes record participant confirmations. They do not prove bank transfer or automatic face matching.',
    'Коды фиксируют подтверждения участников. Они не доказывают банковский перевод или автоматическую сверку лица.',
    'Рамзҳо тасдиқи иштирокчиёнро сабт мекунанд. Онҳо интиқоли бонкӣ ё муқоисаи худкори чеҳраро исбот намекунанд.',
    'Los códigos registran las confirmaciones de los participantes. No prueban una transferencia bancaria ni un reconocimiento facial.',
    'Kodlar ishtirokchilar tasdig‘ini qayd etadi. Ular bank o‘tkazmasini yoki yuzning avtomatik solishtirilganini isbotlamaydi.',
  ],
  final: [
    'Receiving the delivery',
    'Получение доставки',
    'Қабули фармоиш',
    'Recepción de la entrega',
    'Buyurtmani qabul qilish',
  ],
  finalWarn: [
    'Tell the Courier this code only when you receive and check your goods. Do not send it in advance.',
    'Назовите код курьеру, только когда получите и проверите товары. Не отправляйте его заранее.',
    'Рамзро ба курйер танҳо пас аз гирифтан ва санҷидани мол гӯед. Онро пешакӣ нафиристед.',
    'Dale este código al repartidor solo cuando recibas y revises tus productos. No lo envíes antes.',
    'Kodni kuryerga faqat mahsulotlarni olib, tekshirganingizdan keyin ayting. Uni oldindan yubormang.',
  ],
  issueFinal: [
    'Request receiving code',
    'Запросить код получения',
    'Дархости рамзи қабул',
    'Solicitar el código de recepción',
    'Qabul kodini so‘rash',
  ],
  third: [
    'The code is sent only to the assigned Recipient through the closed DEV channel. Real delivery messaging is not configured.',
    'Код отправляется только назначенному получателю по закрытому каналу DEV. Настоящая отправка сообщений не настроена.',
    'Рамз танҳо ба гирандаи таъиншуда тавассути канали пӯшидаи DEV фиристода мешавад. Фиристодани воқеии паёмҳо танзим нашудааст.',
    'El código solo se envía al destinatario asignado por el canal cerrado DEV. El envío real de mensajes no está configurado.',
    'Kod faqat tayinlangan qabul qiluvchiga yopiq DEV kanali orqali yuboriladi. Haqiqiy xabar yuborish sozlanmagan.',
  ],
  noPhoto: [
    'Buyer selfie is optional. No face photo is required for receipt.',
    'Селфи покупателя не обязательно. Для получения фото лица не нужно.',
    'Селфии харидор ҳатмӣ нест. Барои қабул акси чеҳра лозим нест.',
    'La selfi del comprador es opcional. No se necesita una foto del rostro para recibir.',
    'Xaridor selfisi shart emas. Qabul qilish uchun yuz surati kerak emas.',
  ],
  checked: [
    'I checked the exact packages shown',
    'Показанные пакеты проверены мной',
    'Ман маҳз ҳамин бастаҳоро санҷидам',
    'Revisé exactamente los paquetes indicados',
    'Aynan ko‘rsatilgan paketlarni tekshirdim',
  ],
  refresh: [
    'Refresh current state',
    'Обновить состояние',
    'Навсозии ҳолат',
    'Actualizar el estado',
    'Holatni yangilash',
  ],
  notReady: [
    'Current verified working profile or assignment is missing. Complete the applicable review.',
    'Нет действующего проверенного рабочего профиля или назначения. Пройдите нужную проверку.',
    'Профили кории тасдиқшуда ё таъинот нест. Санҷиши заруриро гузаред.',
    'Falta un perfil de trabajo verificado o una asignación vigente. Completa la revisión correspondiente.',
    'Tasdiqlangan ish profili yoki tayinlov yo‘q. Tegishli tekshiruvdan o‘ting.',
  ],
  asof: [
    'Server data at',
    'Данные сервера на',
    'Маълумоти сервер дар',
    'Datos del servidor al',
    'Server ma’lumoti vaqti',
  ],
  packages: [
    'Selected packages',
    'Выбранные пакеты',
    'Бастаҳои интихобшуда',
    'Paquetes seleccionados',
    'Tanlangan paketlar',
  ],
  problem: [
    'Save the discrepancy for review',
    'Сохранить расхождение для проверки',
    'Сабти номувофиқат барои баррасӣ',
    'Guardar la diferencia para revisión',
    'Tafovutni ko‘rib chiqish uchun saqlash',
  ],
  complete: ['Receipt completed', 'Получение завершено', 'Қабул анҷом ёфт', 'Recepción completada', 'Qabul yakunlandi'],
  deadline: ['Valid until', 'Действует до', 'Эътибор дорад то', 'Válido hasta', 'Amal qilish muddati'],
} as const;

/**
 * The general table, and the one that the camera and the private code read: `manual` and
 * `permission` there, `code`, `deadline` and `hide` here. For instance, `hide` is 'Hide code' in
 * English and 'Ocultar el código' in Spanish. The keys are the contract with those callers, so
 * renaming a row means changing each call that names it. The message for the entry failure
 * `invalid` is also in this table, while the other two kinds of failure have their rows in
 * `codeEntryFailureText`.
 */
export const handoffText = copyTable(HANDOFF_PROTOCOL_TEXT);

/**
 * These rows are reached through this function only; `handoffText` has no such keys.
 * `pendingFinal` says that the receiving code went through while other delivery checks are still
 * open, so it must not read like `complete`, which announces a finished receipt. `cashTime` is the
 * lead-in to a moment in time: the Spanish text ends in 'el' and the English in 'at', so both read
 * as broken off unless a date follows. Keep that in mind when wording it anew or showing it alone.
 */
export const handoffExtraText = copyTable({
  pendingFinal: [
    'Receiving code confirmed. The remaining delivery checks still apply.',
    'Код получения подтверждён. Остальные проверки доставки ещё действуют.',
    'Рамзи қабул тасдиқ шуд. Санҷишҳои дигари расонидан ҳанӯз боқӣ мемонанд.',
    'Código de recepción confirmado. Aún aplican las demás verificaciones de la entrega.',
    'Qabul kodi tasdiqlandi. Yetkazishning qolgan tekshiruvlari hali amalda.',
  ],
  cashTime: [
    'Purchasing cash declared at',
    'Наличные для покупок заявлены',
    'Вақти эълони пули нақд барои харид',
    'Efectivo para compras declarado el',
    'Xarid uchun naqd pul bildirilgan vaqt',
  ],
});

/**
 * The keys are two of the three kinds that `codeEntryFailure` returns. The third, `invalid`, has
 * no row here, so a caller has to send that one to `handoffText` instead. `notCompleted` is the
 * catch-all: a lost connection ends up there as well as a 409 with some other code, so the text
 * can't say whether the server acted and asks for the status to be checked first. Both rows end by
 * telling the reader not to pay again, in all five languages, since money may already have been
 * handed over.
 */
export const codeEntryFailureText = copyTable({
  cashDeclaration: [
    'Update purchasing cash in the Kelvo Boy profile and check the current handover status. Do not pay again.',
    'Обновите наличные для покупок в профиле Kelvo Boy и проверьте состояние передачи. Не платите повторно.',
    'Пули нақди харидро дар профили Kelvo Boy нав кунед ва ҳолати супориданро санҷед. Дубора пардохт накунед.',
    'Actualiza el efectivo para compras en el perfil de Kelvo Boy y revisa el estado de la entrega. No vuelvas a pagar.',
    'Kelvo Boy profilida xarid uchun naqd pulni yangilang va topshirish holatini tekshiring. Qayta to‘lamang.',
  ],
  notCompleted: [
    'Verification did not complete. Check the current handover status before the next action. Do not pay again.',
    'Проверка не завершилась. Перед следующим действием проверьте состояние передачи. Не платите повторно.',
    'Санҷиш анҷом наёфт. Пеш аз амали навбатӣ ҳолати супориданро санҷед. Дубора пардохт накунед.',
    'La verificación no se completó. Revisa el estado de la entrega antes de continuar. No vuelvas a pagar.',
    'Tekshiruv yakunlanmadi. Keyingi amaldan oldin topshirish holatini tekshiring. Qayta to‘lamang.',
  ],
});

/** What a code is called at a seller's counter. */
export const sellerPickupText = copyTable({
  verifyPickup: ['Check code', 'Проверить код', 'Санҷиши рамз', 'Verificar el código', 'Kodni tekshirish'],
  scanPickup: ['Scan code', 'Сканировать код', 'Скан кардани рамз', 'Escanear el código', 'Kodni skanerlash'],
});

/**
 * Picks the words for scanning by what the code is for. 'PICKUP_AUTHORIZATION' gives 'Scan code'
 * in English; any other purpose gives 'Scan receipt QR', and so does null or undefined. That
 * default matters because the purpose of a shown secret is optional in its schema, and
 * `PrivateCode` hands it over as it stands to name the QR picture for screen readers. A new
 * purpose therefore gets the receipt wording until a case is added here. The comparison is exact,
 * so the spelling must stay the same as in `HandoffCodePurpose`.
 */
export const scanText = (language: AppLanguage, purpose: string | null | undefined): string =>
  purpose === 'PICKUP_AUTHORIZATION' ? sellerPickupText(language, 'scanPickup') : handoffText(language, 'scan');
