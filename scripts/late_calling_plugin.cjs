const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const { withDangerousMod } = require('expo/config-plugins');

const source = `package app.vesk.calling;

import com.facebook.react.BaseReactPackage;
import com.facebook.react.bridge.NativeModule;
import com.facebook.react.bridge.ReactApplicationContext;
import com.facebook.react.module.model.ReactModuleInfo;
import com.facebook.react.module.model.ReactModuleInfoProvider;
import com.facebook.react.uimanager.ViewManager;
import com.oney.WebRTCModule.WebRTCModulePackage;
import java.util.Collections;
import java.util.List;

public class LateCallingPackage extends BaseReactPackage {
    private static final String MODULE = "WebRTCModule";
    private final WebRTCModulePackage library = new WebRTCModulePackage();

    @Override
    public NativeModule getModule(String name, ReactApplicationContext context) {
        return MODULE.equals(name) ? library.createNativeModules(context).get(0) : null;
    }

    @Override
    public ReactModuleInfoProvider getReactModuleInfoProvider() {
        ReactModuleInfo module = new ReactModuleInfo(MODULE, MODULE, false, false, false, false);
        return () -> Collections.singletonMap(MODULE, module);
    }

    @Override
    public List<ViewManager> createViewManagers(ReactApplicationContext context) {
        return library.createViewManagers(context);
    }
}
`;

/**
 * The calling library's own package makes its module, and so loads its native code, at each start of the app. This one,
 * which react-native.config.js puts in its place, waits for the first call.
 */
module.exports = (config) =>
  withDangerousMod(config, [
    'android',
    (mod) => {
      const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/java/app/vesk/calling');
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, 'LateCallingPackage.java'), source);
      return mod;
    },
  ]);
