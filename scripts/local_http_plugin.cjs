const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins');

const rules = (content) => `<?xml version="1.0" encoding="utf-8"?>
<network-security-config>
  ${content}
</network-security-config>
`;

/**
 * Android refuses plain http. The installed map comes by it from the phone's own tile server, and a local build's back
 * end too; a debug build also loads its code from the developer's machine, whatever its address.
 */
module.exports = function allowLocalHttp(config, { serviceUrl = '' } = {}) {
  const hosts = ['127.0.0.1', 'localhost'];
  if (/^http:/i.test(serviceUrl)) hosts.push(new URL(serviceUrl).hostname);
  const domains = [...new Set(hosts)].map((host) => `<domain includeSubdomains="false">${host}</domain>`);
  const files = {
    main: rules(`<domain-config cleartextTrafficPermitted="true">${domains.join('')}</domain-config>`),
    debug: rules('<base-config cleartextTrafficPermitted="true" />'),
  };
  const withRules = withDangerousMod(config, [
    'android',
    (mod) => {
      for (const [variant, text] of Object.entries(files)) {
        const folder = join(mod.modRequest.platformProjectRoot, 'app', 'src', variant, 'res', 'xml');
        mkdirSync(folder, { recursive: true });
        writeFileSync(join(folder, 'network_security_config.xml'), text);
      }
      return mod;
    },
  ]);
  return withAndroidManifest(withRules, (mod) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(mod.modResults);
    application.$['android:networkSecurityConfig'] = '@xml/network_security_config';
    return mod;
  });
};
