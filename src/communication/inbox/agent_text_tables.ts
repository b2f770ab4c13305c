/*
 * Pairs the fixed English wordings of agents' messages with their translations, so that a text can
 * be found by its English and shown in another language. Subjects and ride check texts are keyed
 * by the complete string, the phrase tables by sentences or parts of them, and figureSentences
 * matches sentences whose numbers vary, carrying those over through named groups. The imported
 * letters in verificationTexts have each run of whitespace collapsed to one space, so a message
 * must be collapsed likewise before it can equal one. All of this is built as the module loads, so
 * copy and confirmationText must stand above the constants that use them.
 */
import type { AppLanguage } from '../../localisation/languages';
import type { TextKey } from '../../localisation/text_keys';
import { completionLetters, shortCompletionLetter } from './verification_letters';

/** What an agent wrote in English, and the same in the other languages. */
export type AgentCopy = Record<Exclude<AppLanguage, 'en'>, string>;
/**
 * The key is the English wording itself, so case, punctuation and spaces all count, and a key that
 * differs by one character is simply another key. The compiler checks the values, where a missing
 * language is an error, but it accepts any string as a key and can't notice a mistyped sentence. A
 * lookup may find nothing even where the type promises an AgentCopy, so the result needs a check
 * before use.
 */
export type AgentTable = Readonly<Record<string, AgentCopy>>;

/**
 * The languages go by position: Russian, Tajik, Spanish, Uzbek. All four are plain strings, so the
 * compiler won't notice two that are swapped. Spanish is stored under 'es-419', the code that
 * AppLanguage uses. A new language in AppLanguage stops this line from compiling until it has a
 * parameter, and then each call needs one more text. Marks such as "$<number>" pass through
 * unchanged, and since they go by name a translation may reorder them: the Uzbek welcome sentence
 * puts $<country> before $<number>, the English the other way round.
 */
const copy = (ru: string, tg: string, es: string, uz: string): AgentCopy => ({ ru, tg, 'es-419': es, uz });

/**
 * Each key is a whole subject line. Comparing only beginnings would confuse two of them, since
 * 'Onboarding Agent - Passenger verification' is also how 'Onboarding Agent - Passenger
 * verification complete' starts, and the first would announce a finished verification as one still
 * open. The English sets the agent apart with " - ", most translations with a colon: 'Ride Check -
 * GPS anomaly' gives 'Ride Check: GPS xatosi' in Uzbek.
 */
export const agentSubjects: AgentTable = {
  'Your reservation starts soon': copy(
    'Предзаказ скоро начнётся',
    'Сафари броншуда ба наздикӣ оғоз мешавад',
    'Tu reserva empieza pronto',
    'Bron qilingan safar tez orada boshlanadi',
  ),
  'Your driver is on the way': copy(
    'Водитель уже едет к Вам',
    'Ронанда дар роҳ аст',
    'Tu conductor va en camino',
    'Haydovchi yo‘lga chiqdi',
  ),
  'The driver is not ready for your reservation': copy(
    'Водитель не готов к предзаказу',
    'Ронанда ба сафари броншуда омода нест',
    'El conductor no está listo para tu reserva',
    'Haydovchi bron qilingan safarga tayyor emas',
  ),
  'Ride Check - Pickup delay': copy(
    'Проверка поездки: задержка подачи',
    'Санҷиши сафар: таъхири омадан',
    'Control del viaje: demora en la recogida',
    'Ride Check: haydovchi kechikmoqda',
  ),
  'Ride Check - GPS anomaly': copy(
    'Проверка поездки: сбой GPS',
    'Санҷиши сафар: хатои GPS',
    'Control del viaje: anomalía del GPS',
    'Ride Check: GPS xatosi',
  ),
  'Ride Check - Movement check': copy(
    'Проверка поездки: нет движения',
    'Санҷиши сафар: мошин ҳаракат намекунад',
    'Control del viaje: sin movimiento',
    'Ride Check: mashina siljimayapti',
  ),
  'Ride Check - Driver delay': copy(
    'Проверка поездки: водитель задерживается',
    'Санҷиши сафар: ронанда дер мекунад',
    'Control del viaje: demora del conductor',
    'Ride Check: haydovchi ushlanib qoldi',
  ),
  'Onboarding Agent - Document update': copy(
    'Агент по регистрации: документы',
    'Агенти бақайдгирӣ: ҳуҷҷатҳо',
    'Agente de registro: documentos',
    'Ro‘yxatdan o‘tish agenti: hujjatlar',
  ),
  'Onboarding Agent - Passenger verification': copy(
    'Агент по регистрации: верификация',
    'Агенти бақайдгирӣ: тасдиқи мусофир',
    'Agente de registro: verificación',
    'Ro‘yxatdan o‘tish agenti: tasdiqlash',
  ),
  'Onboarding Agent - Passenger verification complete': copy(
    'Агент по регистрации: верификация завершена',
    'Агенти бақайдгирӣ: тасдиқ анҷом ёфт',
    'Agente de registro: verificación completa',
    'Ro‘yxatdan o‘tish agenti: tasdiqlash yakunlandi',
  ),
  'Finance Agent - Welcome Bonus': copy(
    'Финансовый агент: приветственный Bonus',
    'Агенти молия: Bonus-и хушомадед',
    'Agente de finanzas: Bonus de bienvenida',
    'Moliya agenti: kutib olish Bonusi',
  ),
  'Finance Agent - Referral Bonus': copy(
    'Финансовый агент: Bonus за приглашение',
    'Агенти молия: Bonus барои даъват',
    'Agente de finanzas: Bonus por referido',
    'Moliya agenti: taklif Bonusi',
  ),
};

/**
 * Unlike the tables around it, this one leads to keys of the app's own texts, so the wording for
 * each language is kept with the localisation and not here. The compiler checks the value against
 * TextKey, but not the English on the left. That English includes the 'Ride Check agent:' at its
 * start and fixed figures such as '5 minutes'; a message that says '10 minutes' would not be
 * found. For example, the text about both participants replying safe leads to
 * 'safety.rideCheckMessage.bothSafeClosed'.
 */
export const rideCheckTexts: Readonly<Record<string, TextKey>> = {
  'Ride Check agent: I am monitoring this ride check until an operator joins. If it is safe, stay seated and reply with one quick status: I am OK, accident, or unsafe driver behavior.':
    'safety.rideCheckMessage.passengerSos',
  'Ride Check agent: This trip has not shown movement for more than 5 minutes. Please reply now: I am OK, accident, or unsafe driver behavior.':
    'safety.rideCheckMessage.stuckPassenger',
  'Ride Check agent: Driver GPS is moving in an unusual pattern. Please confirm whether the ride is actually continuing and reply: I am OK, accident, or unsafe driver behavior.':
    'safety.rideCheckMessage.gpsAnomalyPassenger',
  'Ride Check agent: Your driver has not made progress toward your pickup for about 30 minutes. You can cancel this ride or ask us to find another driver.':
    'safety.rideCheckMessage.driverPickupDelay',
  'Ride Check agent: We will look for another driver for this ride.': 'safety.rideCheckMessage.findAnotherDriver',
  "Ride Check agent: This ride has been cancelled at the passenger's request.":
    'safety.rideCheckMessage.rideCancelledAtRequest',
  'Ride Check agent: Response indicates possible danger. Escalating to operations now.':
    'safety.rideCheckMessage.dangerEscalating',
  'Ride Check agent: Both participants replied safe. Closing this ride check.':
    'safety.rideCheckMessage.bothSafeClosed',
  'Ride Check agent: No safe confirmation received in time. Escalating to operations now.':
    'safety.rideCheckMessage.noSafeConfirmation',
};

/**
 * Also a member of verificationTexts, where it is added as it stands, without the whitespace
 * collapsing that the imported letters go through. It must therefore keep single spaces and no
 * line breaks, or a message with collapsed whitespace would no longer equal it. It has to be
 * declared before that set, which reads it while the module loads.
 */
export const confirmationText = 'Congratulations! Your Passenger profile has been confirmed.';
/**
 * A single copy and not a table row, because several English wordings share it. Its translations
 * should say only what holds for all of them: a detail from one letter, such as the approval by
 * Admin, would be untrue for a passenger who received another. The English counterpart is
 * confirmationText, as AgentCopy has no 'en'.
 */
export const confirmationCopy = copy(
  'Поздравляем! Ваш профиль пассажира подтверждён.',
  'Муборак! Профили мусофирии шумо тасдиқ шуд.',
  '¡Felicidades! Tu perfil de pasajero quedó confirmado.',
  'Tabriklaymiz! Yo‘lovchi profilingiz tasdiqlandi.',
);

/** All of them say that the passenger is verified; one sentence stands for them. */
export const verificationTexts: ReadonlySet<string> = new Set([
  ...[shortCompletionLetter, ...Object.values(completionLetters)].map((letter) => letter.replace(/\s+/g, ' ')),
  'Your Passenger profile was reviewed and approved by Admin. No passport or selfie was required. Available features now follow the current settings for your country. SOS remains available to every Passenger during an active ride.',
  confirmationText,
]);

/**
 * These sentences carry no figures; those with an amount are in figureSentences. There '12 Bonus
 * was added to your Bonus Wallet.' puts '12 Bonus' into the group amount, and the Spanish becomes
 * 'Se agregaron 12 Bonus a tu billetera de Bonus.' The word Bonus stays in Latin letters in each
 * of these translations, in Russian and Tajik too. 'Finance Agent:' with its colon is the opening
 * of a message body, whereas the subjects write 'Finance Agent - '.
 */
export const financePhrases: AgentTable = {
  'Finance Agent:': copy('Финансовый агент:', 'Агенти молия:', 'Agente de finanzas:', 'Moliya agenti:'),
  'Congratulations! Your verification welcome Bonus has arrived.': copy(
    'Поздравляем! Приветственный Bonus за верификацию начислен.',
    'Муборак! Bonus-и хушомадед барои тасдиқ расид.',
    '¡Felicidades! Ya tienes tu Bonus de bienvenida por verificarte.',
    'Tabriklaymiz! Tasdiqlash uchun kutib olish Bonusi keldi.',
  ),
  'Congratulations! Your invited passenger finished verification.': copy(
    'Поздравляем! Приглашённый Вами пассажир прошёл верификацию.',
    'Муборак! Мусофире, ки шумо даъват кардед, тасдиқ шуд.',
    '¡Felicidades! El pasajero que invitaste terminó su verificación.',
    'Tabriklaymiz! Siz taklif qilgan yo‘lovchi tasdiqlandi.',
  ),
  'Congratulations! Your verification is complete and your referral reward has arrived.': copy(
    'Поздравляем! Верификация завершена, и награда за приглашение начислена.',
    'Муборак! Ҳисоби шумо тасдиқ шуд ва мукофоти даъват расид.',
    '¡Felicidades! Completaste la verificación y ya tienes tu recompensa por referido.',
    'Tabriklaymiz! Hisobingiz tasdiqlandi va taklif mukofoti keldi.',
  ),
  'You can now use eligible Bonus toward rides, follow your balance in Wallet, and keep receiving loyalty rewards when available.':
    copy(
      'Теперь доступным Bonus можно оплачивать поездки, следить за балансом в кошельке и получать новые награды.',
      'Акнун шумо метавонед Bonus-и дастрасро барои сафарҳо истифода баред, бақияро дар ҳамён бинед ва мукофотҳои нав гиред.',
      'Ya puedes usar tu Bonus disponible en viajes, ver tu saldo en la billetera y seguir recibiendo recompensas.',
      'Endi mavjud Bonusni safarlarga ishlatishingiz, balansni hamyonda kuzatishingiz va yangi mukofotlar olishingiz mumkin.',
    ),
  'You can use eligible Bonus toward rides and follow your balance in Wallet.': copy(
    'Доступным Bonus можно оплачивать поездки, а баланс виден в кошельке.',
    'Bonus-и дастрасро барои сафарҳо истифода баред ва бақияро дар ҳамён бинед.',
    'Puedes usar tu Bonus disponible en viajes y ver tu saldo en la billetera.',
    'Mavjud Bonusni safarlarga ishlating va balansni hamyonda kuzatib boring.',
  ),
  'Thank you for verifying your account.': copy(
    'Спасибо, что прошли верификацию.',
    'Ташаккур, ки ҳисоби худро тасдиқ кардед.',
    'Gracias por verificar tu cuenta.',
    'Hisobingizni tasdiqlaganingiz uchun rahmat.',
  ),
  'Thank you for growing the verified passenger community.': copy(
    'Спасибо, что помогаете сообществу проверенных пассажиров расти.',
    'Ташаккур, ки ҷомеаи мусофирони тасдиқшударо калонтар мекунед.',
    'Gracias por hacer crecer la comunidad de pasajeros verificados.',
    'Tasdiqlangan yo‘lovchilar safini kengaytirganingiz uchun rahmat.',
  ),
};

/**
 * Some keys are only parts of a sentence, and their translations make sense only together. 'One
 * step remains:', 'please complete' and 'verification to unlock verified passenger benefits.' give
 * in Russian 'Остался один шаг:', 'пройдите' and 'верификацию, чтобы открыть все возможности.',
 * where the noun has the case that the verb asks for. Tajik and Uzbek put a colon after the verb
 * because its object follows. Change one part only after reading all three in that language.
 */
export const onboardingPhrases: AgentTable = {
  'Onboarding Agent:': copy(
    'Агент по регистрации:',
    'Агенти бақайдгирӣ:',
    'Agente de registro:',
    'Ro‘yxatdan o‘tish agenti:',
  ),
  'One step remains:': copy('Остался один шаг:', 'Як қадам монд:', 'Falta un paso:', 'Bir qadam qoldi:'),
  'please complete': copy('пройдите', 'лутфан анҷом диҳед:', 'completa', 'yakunlang:'),
  'verification to unlock verified passenger benefits.': copy(
    'верификацию, чтобы открыть все возможности.',
    'тасдиқи ҳисоб барои дастрасӣ ба ҳамаи имкониятҳо.',
    'la verificación para aprovechar todos los beneficios.',
    'barcha qulayliklarni ochish uchun tasdiqlashni.',
  ),
  'Please upload a clear replacement from the Documents screen.': copy(
    'Загрузите чёткое фото на экране «Документы».',
    'Лутфан дар саҳифаи «Ҳуҷҷатҳо» сурати равшани навро бор кунед.',
    'Sube una foto más clara desde la pantalla Documentos.',
    'Hujjatlar sahifasidan aniqroq suratni yuklang.',
  ),
};

/** Any of these marks the message of a reservation. */
export const reservationMarks = [
  'your scheduled ride starts in about 30 minutes.',
  'your reservation is active.',
  'the driver did not confirm readiness for your scheduled ride.',
];

/**
 * The three keys that begin with 'your' or 'the driver' stand word for word in reservationMarks as
 * well. Change both places together, or a message could be recognised as a reservation's and keep
 * that sentence in English, or not be recognised at all. They start in lower case because they
 * continue a sentence, and the translations do likewise, except for the Russian polite 'Ваш' and
 * 'Ваша'. The 30 minutes are part of the key, so another figure would need its own entry.
 */
export const reservationPhrases: AgentTable = {
  'your scheduled ride starts in about 30 minutes.': copy(
    'Ваша запланированная поездка начнётся примерно через 30 минут.',
    'сафари броншудаи шумо тақрибан баъди 30 дақиқа оғоз мешавад.',
    'tu viaje reservado empieza en unos 30 minutos.',
    'bron qilingan safaringiz taxminan 30 daqiqadan keyin boshlanadi.',
  ),
  'We will let you know when the driver starts heading to you.': copy(
    'Мы сообщим, когда водитель выедет к Вам.',
    'Вақте ронанда ба сӯи шумо равон мешавад, хабар медиҳем.',
    'Te avisaremos cuando el conductor salga hacia ti.',
    'Haydovchi yo‘lga chiqqanda xabar beramiz.',
  ),
  'Please check your pickup point in ORVA.': copy(
    'Проверьте место посадки в ORVA.',
    'Лутфан ҷойи саворшавиро дар ORVA санҷед.',
    'Revisa tu punto de recogida en ORVA.',
    'ORVA ilovasida olib ketish joyini tekshiring.',
  ),
  'your reservation is active.': copy(
    'Ваш предзаказ активен.',
    'брони шумо фаъол шуд.',
    'tu reserva está activa.',
    'broningiz faollashdi.',
  ),
  'The driver has started heading to your pickup point.': copy(
    'Водитель выехал к месту посадки.',
    'Ронанда ба ҷойи саворшавӣ равон шуд.',
    'El conductor ya va hacia tu punto de recogida.',
    'Haydovchi olib ketish joyiga yo‘l oldi.',
  ),
  'Open the ride in ORVA to see the route and status.': copy(
    'Откройте поездку в ORVA, чтобы увидеть маршрут и статус.',
    'Барои дидани масир ва ҳолат сафарро дар ORVA кушоед.',
    'Abre el viaje en ORVA para ver la ruta y el estado.',
    'Yo‘nalish va holatni ko‘rish uchun safarni ORVA ilovasida oching.',
  ),
  'the driver did not confirm readiness for your scheduled ride.': copy(
    'водитель не подтвердил готовность к запланированной поездке.',
    'ронанда омодагии худро ба сафари броншуда тасдиқ накард.',
    'el conductor no confirmó que está listo para tu viaje reservado.',
    'haydovchi bron qilingan safarga tayyorligini tasdiqlamadi.',
  ),
  'ORVA released the reservation and will look for an available driver if the ride is still needed.': copy(
    'ORVA сняла этот предзаказ с водителя и поищет свободного, если поездка ещё нужна.',
    'ORVA бронро озод кард ва агар сафар ҳанӯз лозим бошад, ронандаи дигар меҷӯяд.',
    'ORVA le quitó la reserva a ese conductor y buscará otro disponible si aún necesitas el viaje.',
    'ORVA bronni bo‘shatdi va safar hali kerak bo‘lsa, bo‘sh haydovchi qidiradi.',
  ),
};

/**
 * Sentences with figures in them; "$<name>" is the part of that name. A sentence that begins with a number looks behind
 * it: begun anew at each digit, a long run of them would freeze the app.
 */
export const figureSentences: ReadonlyArray<{ pattern: RegExp; copy: AgentCopy }> = [
  {
    pattern: /You are verified passenger #(?<number>\d+) in the (?<country>[A-Z]{2}) welcome campaign\./g,
    copy: copy(
      'Вы — верифицированный пассажир №$<number> в приветственной акции $<country>.',
      'Шумо мусофири тасдиқшудаи №$<number> дар иқдоми истиқболии $<country> ҳастед.',
      'Eres el pasajero verificado #$<number> de la promoción de bienvenida de $<country>.',
      'Siz $<country> kutib olish aksiyasida №$<number> tasdiqlangan yo‘lovchisiz.',
    ),
  },
  {
    pattern:
      /Passengers #(?<a>\d+)-(?<b>\d+) receive (?<x>\d+(?:[.,]\d+)? Bonus), passengers #(?<c>\d+)-(?<d>\d+) receive (?<y>\d+(?:[.,]\d+)? Bonus), and every verified passenger after that receives (?<z>\d+(?:[.,]\d+)? Bonus)\./g,
    copy: copy(
      'Пассажиры №$<a>–$<b> получают $<x>, №$<c>–$<d> — $<y>, далее каждый верифицированный пассажир получает $<z>.',
      'Мусофирони №$<a>–$<b> $<x>, №$<c>–$<d> $<y> ва баъд аз он ҳар мусофири тасдиқшуда $<z> мегирад.',
      'Los pasajeros #$<a>–$<b> reciben $<x>, #$<c>–$<d> reciben $<y> y luego cada pasajero verificado recibe $<z>.',
      '№$<a>–$<b> yo‘lovchilar $<x>, №$<c>–$<d> yo‘lovchilar $<y>, undan keyin har bir tasdiqlangan yo‘lovchi $<z> oladi.',
    ),
  },
  {
    pattern: /(?<!\d)(?<amount>\d+(?:[.,]\d+)?\s+Bonus) was added to your Bonus Wallet as a referral reward\./g,
    copy: copy(
      'В кошелёк Bonus зачислено за приглашение: $<amount>.',
      'Барои даъват ба ҳамёни бонус $<amount> илова шуд.',
      'Se agregaron $<amount> a tu billetera como recompensa por referido.',
      'Taklif mukofoti sifatida Bonus hamyoniga $<amount> qo‘shildi.',
    ),
  },
  {
    pattern: /(?<!\d)(?<amount>\d+(?:[.,]\d+)?\s+Bonus) was added to your Bonus Wallet\./g,
    copy: copy(
      'В кошелёк Bonus зачислено: $<amount>.',
      'Ба ҳамёни бонус $<amount> илова шуд.',
      'Se agregaron $<amount> a tu billetera de Bonus.',
      'Bonus hamyoniga $<amount> qo‘shildi.',
    ),
  },
];

/**
 * The one table here with English in it, since AppLanguage is used without the Exclude.
 * "satisfies" makes the compiler demand a greeting for each language, while "as const" keeps the
 * exact strings as types, which a plain Record annotation would widen to string. Each greeting
 * holds NAME once, in capitals, and ends in a full stop; a new one should keep to that form, so
 * that the same handling suits them all.
 */
export const greetings = {
  en: 'Hi NAME.',
  ru: 'Здравствуйте, NAME.',
  tg: 'Салом, NAME.',
  'es-419': 'Hola, NAME.',
  uz: 'Salom, NAME.',
} as const satisfies Record<AppLanguage, string>;
