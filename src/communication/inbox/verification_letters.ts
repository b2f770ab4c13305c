// The server's letter to a newly verified passenger. It is recognised by its whole text, so a word that changes there
// must change here.

const en = `Your passenger verification is complete. Passport/ID and selfie were approved.

Congratulations, your account is now verified. You can now use the full passenger experience:
- keep up to three Trusted Drivers in each city after qualifying completed shared rides
- choose one available Trusted Driver before ordinary driver search and send that driver a personal request
- ride with the selected Trusted Driver after the driver voluntarily accepts; if the request cannot continue, choose another Trusted Driver or use ordinary search
- trusted passenger profile for drivers
- smoother matching with verified account status
- access to eligible XL and Premium ride types
- reservations up to 7 days ahead
- ride stops and destination changes when available
- SOS Ride Check support during active rides
- in-ride messaging with your driver
- welcome Bonus and eligible loyalty rewards

Thank you for completing verification.`;

/**
 * The text is data to compare with, not wording to polish. Before the comparison runs of
 * whitespace in a message become one space, so line breaks may differ, but letters, case and
 * punctuation must agree. 'ё' and 'е' are different characters here: 'подтверждён' written with
 * 'е' would no longer be recognised.
 */
const ru = `Верификация пассажира завершена. Паспорт или удостоверение личности и селфи одобрены.

Поздравляем, ваш аккаунт подтверждён. Теперь вам доступны все возможности пассажира:
- до трёх доверенных водителей в каждом городе после подходящих совместных поездок
- выбор свободного доверенного водителя до обычного поиска и личный запрос ему
- поездка с выбранным доверенным водителем, если он согласится; если запрос не пройдёт, выберите другого доверенного водителя или обычный поиск
- профиль пассажира, которому доверяют водители
- более быстрый подбор водителя для подтверждённого аккаунта
- доступные классы XL и Premium
- бронирование на срок до 7 дней вперёд
- остановки и смена пункта назначения, когда это возможно
- SOS и проверка поездки во время пути
- переписка с водителем во время поездки
- приветственный Bonus и доступные награды за лояльность

Спасибо, что прошли верификацию.`;

/**
 * Tajik has letters that resemble Russian ones, such as 'ҳ' beside 'х', 'қ' beside 'к' and 'ӣ'
 * beside 'и'. Nothing folds them together before the comparison, so retyping a word on a Russian
 * keyboard breaks the match although the line looks almost the same.
 */
const tg = `Тасдиқи мусофир анҷом ёфт. Шиноснома ё ҳуҷҷати шахсият ва селфӣ қабул шуданд.

Муборак, ҳисоби шумо тасдиқ шуд. Акнун ҳамаи имкониятҳои мусофир ба шумо дастрасанд:
- то се ронандаи боэътимод дар ҳар шаҳр пас аз сафарҳои муштараки мувофиқ
- интихоби ронандаи боэътимоди озод пеш аз ҷустуҷӯи оддӣ ва фиристодани дархости шахсӣ ба ӯ
- сафар бо ронандаи боэътимоди интихобшуда пас аз розигии ӯ; агар дархост идома наёбад, ронандаи боэътимоди дигар ё ҷустуҷӯи оддиро интихоб кунед
- профили мусофири боэътимод барои ронандагон
- ёфтани осонтари ронанда бо ҳисоби тасдиқшуда
- дастрасӣ ба синфҳои XL ва Premium
- фармоиши пешакӣ то 7 рӯз
- истгоҳҳо ва иваз кардани манзил, вақте ки имкон ҳаст
- SOS ва санҷиши сафар ҳангоми сафар
- мукотиба бо ронанда ҳангоми сафар
- Bonus-и хушомадед ва мукофотҳои дастраси вафодорӣ

Ташаккур, ки аз тасдиқ гузаштед.`;

/**
 * Accents count as well: 'verificación' and 'verificacion' are different texts. When the letter
 * isn't recognised, the passenger doesn't get the short confirmation, and the message goes on to
 * the later checks, which return it as it came if none of them fits.
 */
const es = `Tu verificación de pasajero está completa. Aprobamos tu pasaporte o identificación y tu selfi.

Felicidades, tu cuenta ya está verificada. Ahora puedes usar todas las funciones de pasajero:
- hasta tres conductores de confianza en cada ciudad tras completar juntos viajes que califiquen
- elige un conductor de confianza disponible antes de la búsqueda habitual y envíale una solicitud personal
- viaja con el conductor de confianza elegido cuando acepte voluntariamente; si la solicitud no puede continuar, elige otro o usa la búsqueda habitual
- perfil de pasajero confiable para los conductores
- asignación más ágil con tu cuenta verificada
- acceso a los viajes XL y Premium disponibles
- reservas con hasta 7 días de anticipación
- paradas y cambios de destino cuando estén disponibles
- ayuda SOS y revisión del viaje durante los viajes activos
- mensajes con tu conductor durante el viaje
- Bonus de bienvenida y recompensas de lealtad disponibles

Gracias por completar la verificación.`;

/**
 * The mark in words such as 'Yo‘lovchi' is the opening quotation mark U+2018, not the straight
 * apostrophe of the keyboard. An editor that replaces it changes the text and stops the match. A
 * passenger who reads the app in Russian and receives this letter sees the short Russian
 * confirmation, as the tests show.
 */
const uz = `Yo‘lovchi tekshiruvi yakunlandi. Pasport yoki ID va selfi tasdiqlandi.

Tabriklaymiz, hisobingiz tasdiqlandi. Endi yo‘lovchining barcha imkoniyatlaridan foydalanishingiz mumkin:
- birga yakunlangan mos safarlardan so‘ng har bir shaharda uchtagacha ishonchli haydovchi
- oddiy qidiruvdan oldin bo‘sh ishonchli haydovchini tanlab, unga shaxsiy so‘rov yuborish
- tanlangan ishonchli haydovchi rozi bo‘lgach, u bilan safar qilish; so‘rov davom etmasa, boshqa ishonchli haydovchini yoki oddiy qidiruvni tanlang
- haydovchilar uchun ishonchli yo‘lovchi profili
- tasdiqlangan hisob bilan haydovchini osonroq topish
- mavjud XL va Premium safar turlari
- 7 kungacha oldindan band qilish
- imkon bo‘lganda to‘xtash joylari qo‘shish va manzilni o‘zgartirish
- safar davomida SOS va safar tekshiruvi yordami
- safar davomida haydovchi bilan yozishish
- kutib olish Bonusi va mavjud sodiqlik mukofotlari

Tekshiruvdan o‘tganingiz uchun rahmat.`;

/**
 * The keys are the app's language codes, so Spanish stands under 'es-419'. The English letter also
 * serves as the source of the shorter one below: the three lines that name a Trusted Driver go
 * together with their line breaks, which leaves eight of the eleven points. 'trusted passenger
 * profile' stays, because the pattern minds capitals. Rewording the English letter therefore
 * changes both texts.
 */
export const completionLetters = { en, ru, tg, 'es-419': es, uz };

/** The older letter, which doesn't speak of Trusted Drivers. */
export const shortCompletionLetter = en.replace(/^.*Trusted Driver.*\n/gm, '');
