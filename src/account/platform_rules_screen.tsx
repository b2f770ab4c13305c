/*
 * Shows the platform's rules as a static page: an introduction, one panel per section and a
 * footer. It reads nothing from a server; the texts all come from the language in use, and the
 * only action is going back.
 */
import { StyleSheet, Text } from 'react-native';
import { useLanguagePreference } from '../localisation/language_preference';
import type { PassengerScreenProps } from '../navigation/routes';
import { OrvaHeader } from '../visual_kit/header';
import { OrvaPage } from '../visual_kit/page';
import { OrvaPanel } from '../visual_kit/rows';
import { orvaText } from '../visual_kit/text_styles';

/**
 * Each name is the middle part of two text keys: 'fairUse' becomes platformRules.fairUse.title and
 * platformRules.fairUse.body. A new section therefore needs both texts, and its place here is its
 * place on the page. "as const" keeps the names as literals, so the composed keys stay specific
 * enough for t to check.
 */
const sections = [
  'fairUse',
  'passengerRights',
  'driverRights',
  'responsibilities',
  'dataProtection',
  'platformMeasures',
] as const;

export function PlatformRulesScreen({ navigation }: PassengerScreenProps<'PlatformRulesScreen'>) {
  const { t } = useLanguagePreference();
  return (
    <OrvaPage>
      <OrvaHeader
        centred
        title={t('platformRules.title')}
        exitLabel={t('platformRules.back')}
        onBack={navigation.goBack}
      />
      <OrvaPanel accent>
        <Text role="heading" style={orvaText.section}>
          {t('platformRules.introTitle')}
        </Text>
        <Text style={orvaText.body}>{t('platformRules.introBody')}</Text>
      </OrvaPanel>
      {sections.map((section) => (
        <OrvaPanel key={section}>
          <Text role="heading" style={orvaText.title}>
            {t(`platformRules.${section}.title`)}
          </Text>
          <Text style={orvaText.body}>{t(`platformRules.${section}.body`)}</Text>
        </OrvaPanel>
      ))}
      <Text style={[orvaText.detail, styles.footer]}>{t('platformRules.footer')}</Text>
    </OrvaPage>
  );
}

const styles = StyleSheet.create({ footer: { paddingHorizontal: 8, textAlign: 'center' } });
