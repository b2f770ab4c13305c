/*
 * Builds sample screens of the shop's controls, frame, camera and icons from fixed data. `scenes`
 * pairs a component with the props for one situation, and `Page` passes those props on to `Frame`,
 * with `Controls` as the content unless a scene brings its own. No service is called here: texts
 * come from the copy functions in the current language, and the handlers are either `nothing` or
 * setters of local state.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { useLanguagePreference } from '../../localisation/language_preference';
import { CompactSelect } from '../../visual_kit/shop/compact_select';
import { type OrvaIconName, orvaIcons } from '../../visual_kit/shop/icon_paths';
import { kitStyles } from '../../visual_kit/shop/kit_styles';
import { OrvaBrand } from '../../visual_kit/shop/orva_brand';
import { OrvaIcon } from '../../visual_kit/shop/orva_icon';
import { CameraCapture } from './camera/camera_capture';
import { Blockers } from './controls/blockers';
import { Button } from './controls/button';
import { Card } from './controls/card';
import { DetailDisclosure } from './controls/detail_disclosure';
import { Field } from './controls/field';
import { InlineSearch } from './controls/inline_search';
import { Notice } from './controls/notice';
import { Status } from './controls/status';
import { Toggle } from './controls/toggle';
import { Value } from './controls/value';
import { VisibleActions } from './controls/visible_actions';
import { shoppingCopy } from './copy/shopping_copy';
import { territoryCityName } from './copy/territory_names';
import { buyerAmount } from './format/amounts';
import { Frame, type FrameProps } from './frame/frame';
import { nothing, scene } from './gallery_scene';

/**
 * The quantity, the toggle and the city have state of their own, so they respond to input inside
 * the gallery. The search field is held at an empty value, and the buttons for map, list and
 * reviews have no handler. Switching the toggle off also disables the basket button at the end,
 * which shows both of its looks.
 */
function Controls() {
  const { language, t } = useLanguagePreference();
  // Starts with a decimal comma, so the field is drawn with text that Number() can't read.
  const [typed, setTyped] = useState('1,5');
  const [on, setOn] = useState(true);
  const [city, setCity] = useState('dushanbe');
  // The key's type is taken from shoppingCopy itself, so a key it doesn't accept fails at type
  // checking.
  const text = (key: Parameters<typeof shoppingCopy>[1]) => shoppingCopy(language, key);
  // The value stays the plain city code that `city` holds; the label alone depends on the
  // language.
  const cities = ['dushanbe', 'khujand'].map((value) => ({
    value,
    label: territoryCityName({ city_code: value }, 'TJ', language),
  }));
  return (
    <>
      <InlineSearch label={text('search')} value="" onChange={nothing} onSearch={nothing} />
      <Card title={text('aboutProduct')}>
        <Status value="READY" t={t} />
        <Value title={text('price')} value={buyerAmount('1250.5', 'RUB', language)} />
        <Field title={text('quantity')} number value={typed} onChange={setTyped} />
        <CompactSelect
          title={text('city')}
          placeholder={text('chooseCity')}
          options={cities}
          value={city}
          onChange={setCity}
        />
        <Toggle title={text('available')} value={on} onChange={setOn} />
        <DetailDisclosure title={text('storage')} summary={text('origin')} identity="apples">
          <Notice text={text('relatedMissing')} />
        </DetailDisclosure>
        <Blockers values={['INVENTORY_SOLD_OUT', 'PHONE_REQUIRED']} t={t} />
        <VisibleActions>
          <Button title={text('map')} compact />
          <Button title={text('list')} compact secondary />
          <Button title={text('reviews')} compact disabled />
        </VisibleActions>
      </Card>
      <Button title={text('inBasket')} presentation="primary" disabled={!on} />
    </>
  );
}

/**
 * `plain` is taken out here because Frame has no use for it; it turns into a null
 * shoppingLanguage. The other props are spread last, so a scene can replace the title, the back
 * handler or the language. Controls stand in when children are null or undefined.
 */
function Page({ plain, ...frame }: Partial<FrameProps> & { plain?: boolean }) {
  const { language, t } = useLanguagePreference();
  return (
    <Frame
      t={t}
      title={shoppingCopy(language, 'markets')}
      back={nothing}
      shoppingLanguage={plain ? null : language}
      {...frame}
    >
      {frame.children ?? <Controls />}
    </Frame>
  );
}

function Camera() {
  const { language, t } = useLanguagePreference();
  // The product and its line are borrowed shop texts, so the camera scene follows the language
  // without sample data of its own.
  const presentation = { product: shoppingCopy(language, 'offers'), lines: [shoppingCopy(language, 'farmers')] };
  return (
    <CameraCapture
      visible
      purpose="GENERAL_PICKUP"
      t={t}
      presentation={presentation}
      onCancel={nothing}
      onCapture={nothing}
    />
  );
}

/**
 * The third argument, given for 'work' and 'business', goes to `scene` beside the props.
 * Date.now() runs once, when this module loads, so both recovery scenes count their last read from
 * that moment. The pending scene hands over its three handlers together with the verdict. The icon
 * scene lists the keys of orvaIcons, so an icon added there appears without a change here; the
 * cast is needed because Object.keys returns plain strings.
 */
export const scenes = {
  plain: scene(Page, { plain: true }),
  buyer: scene(Page, {}),
  work: scene(Page, { plain: true }, 'work'),
  business: scene(Page, { plain: true }, 'business'),
  busy: scene(Page, { busy: true }),
  paused: scene(Page, { inactive: true }),
  recovery: scene(Page, { recovery: { kind: 'connection' }, lastReadAt: Date.now() }),
  signedOut: scene(Page, { recovery: { kind: 'auth' }, lastReadAt: Date.now() }),
  stale: scene(Page, { error: 'KELVO_RESPONSE_STALE' }),
  blocked: scene(Page, { error: 'DIRECT_TRANSFER_POLICY_NOT_CONFIGURED' }),
  pending: scene(Page, {
    pending: true,
    verdict: 'LIFECYCLE_ORIGINAL_RESULT_NOT_FOUND_RETRY_AVAILABLE',
    onReconcile: nothing,
    onRetryOriginal: nothing,
    onAbandon: nothing,
  }),
  camera: scene(Camera, {}),
  icons: scene(Page, {
    children: (
      <View style={[kitStyles.row, { columnGap: 16, rowGap: 16 }]}>
        {(['buyer', 'business', 'work', 'admin'] as const).map((app) => (
          <OrvaBrand key={app} app={app} />
        ))}
        {Object.keys(orvaIcons).map((name) => (
          <OrvaIcon key={name} name={name as OrvaIconName} />
        ))}
      </View>
    ),
  }),
};
