// Creates android/ and ios/ from React Native's template, adapted to this app: npm run phones
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname } from 'node:path';

const name = 'QuelvanApp'; // must be the component name that src/start.tsx registers
const title = 'Quelvan';
const id = 'example.quelvan.mobile'; // the app's id in both stores
const languages = [...readFileSync('src/ui/labels/Labels.ts', 'utf8').matchAll(/(?<=from '\.\/)..(?=')/g)].flat();

for (const folder of ['android', 'ios'])
  if (existsSync(folder)) throw new Error(`${folder}/ already exists. Delete it to create it again.`);

const template = 'node_modules/@react-native-community/template/template';
const withAppNames = (text) =>
  text
    .replaceAll('com.helloworld', id)
    .replaceAll('com/helloworld', id.replaceAll('.', '/'))
    .replaceAll('HelloWorld', name)
    .replaceAll('Hello App Display Name', title);
for (const entry of readdirSync(template, { recursive: true })) {
  const path = entry.replaceAll('\\', '/');
  if (!/^(android|ios)\//.test(path) || !statSync(`${template}/${path}`).isFile()) continue;
  const target = withAppNames(path).replace('/_', '/.');
  cpSync(`${template}/${path}`, target);
  // In latin1, every byte is a valid character, so images are copied unchanged too.
  writeFileSync(target, withAppNames(readFileSync(target, 'latin1')), 'latin1');
}
// If you commit both folders, Git leaves out what builds write there, and the key that signs releases.
for (const folder of ['android', 'ios']) cpSync(`${template}/_gitignore`, `${folder}/.gitignore`);

const write = (path, text) => {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text);
};
/** Replaces text in a file. Fails if the template no longer contains that text. */
const edit = (path, ...changes) => {
  let text = readFileSync(path, 'utf8');
  for (const [from, to] of changes) {
    if (text.search(from) < 0) throw new Error(`${path} does not contain ${from}`);
    text = text.replace(from, to);
  }
  writeFileSync(path, text);
};

const font = 'assets/fonts/icomoon.ttf';
const icon = 'assets/icons/app-icon.png';

// Android: an app can only request permissions that its manifest lists. Telephony is optional, since tablets lack it.
const permissions = readFileSync('src/screens/main/askPermissions.ts', 'utf8').match(/android\.permission\.\w+/g);
const main = 'android/app/src/main';
edit(
  `${main}/AndroidManifest.xml`,
  [
    /(?=\n *<application)/,
    `${permissions.map((permission) => `    <uses-permission android:name="${permission}" />\n`).join('')}
    <uses-feature android:name="android.hardware.telephony" android:required="false" />
`,
  ],
  [/android:roundIcon=.*/, 'android:localeConfig="@xml/locale_config"'],
);
write(
  `${main}/res/xml/locale_config.xml`,
  `<locale-config xmlns:android="http://schemas.android.com/apk/res/android">
${languages.map((language) => `  <locale android:name="${language}" />\n`).join('')}</locale-config>
`,
);
// The app has no dark theme. Some phones, such as those of Xiaomi, would otherwise darken its colours themselves.
edit(
  `${main}/res/values/styles.xml`,
  [/DayNight/, 'Light'],
  [/(?= *<\/style>)/, '        <item name="android:forceDarkAllowed">false</item>\n'],
);
const kotlin = `${main}/java/${id.replaceAll('.', '/')}`;
// If Android has terminated the app in the background, it restores the native screens at the next start, which can
// crash the app. This factory removes the restored screens, and the app opens new ones.
edit(
  `${kotlin}/MainActivity.kt`,
  [
    /(?=import)/,
    'import android.os.Build\nimport android.os.Bundle\nimport android.view.View\nimport android.view.WindowInsets\n',
  ],
  [/(?=\nclass)/, 'import com.swmansion.rnscreens.fragment.restoration.RNScreensFragmentFactory\n'],
  [
    /(?<=class MainActivity.*\n)/,
    `
  override fun onCreate(savedInstanceState: Bundle?) {
    supportFragmentManager.fragmentFactory = RNScreensFragmentFactory()
    super.onCreate(savedInstanceState)
    // From Android 15 on, the system no longer makes room for the keyboard.
    if (Build.VERSION.SDK_INT > 34) {
      findViewById<View>(android.R.id.content).setOnApplyWindowInsetsListener { content, insets ->
        content.setPadding(0, 0, 0, insets.getInsets(WindowInsets.Type.ime()).bottom)
        insets
      }
    }
  }
`,
  ],
);
// When a connection breaks, OkHttp resends the request, although the server may have received it. Customers could get
// messages twice. A ProtocolException prevents that.
edit(
  `${kotlin}/MainApplication.kt`,
  [
    /(?=\nclass)/,
    `import com.facebook.react.modules.network.NetworkingModule
import com.facebook.react.modules.network.OkHttpClientProvider
import java.io.IOException
import java.net.ProtocolException
import java.net.SocketTimeoutException
import java.util.concurrent.TimeUnit
import okhttp3.Call
import okhttp3.Connection
import okhttp3.EventListener
import okhttp3.Protocol
`,
  ],
  // Resending is also safe if the connection was closed while idle. With the header "Expect", OkHttp notices the closed
  // connection before it reads the body. Otherwise it could not resend a file, whose content can be read only once.
  [
    /(?=\n *loadReactNative)/,
    `
    OkHttpClientProvider.setOkHttpClientFactory {
      // This builder has no cache. A cache could return outdated responses, and would keep customer data after a log-out.
      OkHttpClientProvider.createClientBuilder()
        // Over HTTP/2, all requests share one connection. If it died silently during an upload, all would fail for many
        // minutes, because OkHttp could not even abort the upload.
        .protocols(listOf(Protocol.HTTP_1_1))
        // These pings notice within a minute if the push connection has died silently. Until then, calls do not ring.
        .pingInterval(30, TimeUnit.SECONDS)
        // Without these limits, an upload or download never ends if its connection dies silently. An interceptor limits
        // reading, because the library for downloads resets \`readTimeout\`.
        .writeTimeout(2, TimeUnit.MINUTES)
        .addInterceptor { it.withReadTimeout(2, TimeUnit.MINUTES).proceed(it.request()) }
        .build()
    }
    NetworkingModule.setCustomClientBuilder { client ->
      // If a request is aborted after two seconds, its connection may have died silently, for example while the phone
      // slept. The idle connections have then died too, and each would make another request time out.
      val connections = client.build().connectionPool
      client.eventListener(
        object : EventListener() {
          val began = System.nanoTime()
          override fun callFailed(call: Call, ioe: IOException) {
            if (call.isCanceled() && System.nanoTime() - began > 2_000_000_000) connections.evictAll()
          }
        }
      )
      client.addNetworkInterceptor { chain ->
        val request = chain.request()
        when {
          request.method == "GET" -> chain.proceed(request)
          isClosed(chain.connection()!!) ->
            chain.proceed(request.newBuilder().header("Expect", "100-continue").build())
          else ->
            try {
              chain.proceed(request)
            } catch (e: IOException) {
              throw ProtocolException(e.message)
            }
        }
      }
    }`,
  ],
  [
    /(?=}\n$)/,
    `
  private fun isClosed(connection: Connection) =
    try {
      connection.socket().soTimeout = 1
      connection.socket().getInputStream().read()
      connection.socket().close() // also if data has arrived, which would be mistaken for the response
      true
    } catch (e: IOException) {
      if (e is SocketTimeoutException) connection.socket().soTimeout = 0
      e !is SocketTimeoutException // after a timeout, the connection is open and idle
    }
`,
  ],
);
// Otherwise the app would also have to make room for the keyboard on Android 14 and older.
edit('android/gradle.properties', [/edgeToEdgeEnabled=true/, 'edgeToEdgeEnabled=false']);
// Copies the icon font at the start of each build, so that the app contains the current one.
edit('android/app/build.gradle', [
  /$/,
  `
tasks.register('copyFont', Copy) {
    from '../../${font}'
    into 'src/main/assets/fonts'
}
preBuild.dependsOn 'copyFont'
`,
]);
for (const density of ['m', 'h', 'xh', 'xxh', 'xxxh']) rmSync(`${main}/res/mipmap-${density}dpi`, { recursive: true });
cpSync(icon, `${main}/res/mipmap-xxxhdpi/ic_launcher.png`);
// Since Android 8, phones crop the icon to a shape of their own and show only two thirds of its width.
cpSync(icon, `${main}/res/drawable-nodpi/app_icon.png`);
write(
  `${main}/res/mipmap-anydpi-v26/ic_launcher.xml`,
  `<adaptive-icon xmlns:android="http://schemas.android.com/apk/res/android">
  <background><color android:color="#249b60" /></background>
  <foreground><inset android:drawable="@drawable/app_icon" android:inset="16.7%" /></foreground>
</adaptive-icon>
`,
);

// iOS: the App Store requires a reason for each permission, even if only a library could use it, such as photo access.
const reasons = {
  en: {
    NSMicrophoneUsageDescription: `${title} needs the microphone for calls.`,
    NSPhotoLibraryUsageDescription: `${title} sends the pictures that you choose.`,
  },
  cs: {
    NSMicrophoneUsageDescription: `${title} potřebuje mikrofon k hovorům.`,
    NSPhotoLibraryUsageDescription: `${title} odesílá obrázky, které vyberete.`,
  },
};
const reasonsIn = (language, line) =>
  Object.entries(reasons[language])
    .map(([key, reason]) => line(key, reason))
    .join('');
const stringsIn = (language) => `${name}/${language}.lproj/InfoPlist.strings`;
for (const language of languages) {
  write(
    `ios/${stringsIn(language)}`,
    reasonsIn(language, (key, reason) => `${key} = "${reason}";\n`),
  );
}
edit(
  `ios/${name}/Info.plist`,
  [/\t<key>NSLocationWhenInUseUsageDescription<\/key>\n.*\n/, ''],
  // From iOS 27 on, the app could not choose the colour of the status bar otherwise.
  [/(?<=UIViewControllerBasedStatusBarAppearance<\/key>\n\t)<false\/>/, '<true/>'],
  [
    /(?=<\/dict>\n<\/plist>)/,
    `	<key>CFBundleLocalizations</key>
	<array>${languages.map((language) => `<string>${language}</string>`).join('')}</array>
	<key>NSLocalNetworkUsageDescription</key>
	<string>While it is developed, ${title} loads its code from your computer.</string>
${reasonsIn('en', (key, reason) => `	<key>${key}</key>\n	<string>${reason}</string>\n`)}	<key>UIAppFonts</key>
	<array><string>icomoon.ttf</string></array>
	<key>UIUserInterfaceStyle</key>
	<string>Light</string>
`,
  ],
);
// The cache could return outdated responses, and would keep customer data after a log-out.
edit(
  `ios/${name}/AppDelegate.swift`,
  [
    / +true\n/,
    `    URLCache.shared.memoryCapacity = 0
    URLCache.shared.diskCapacity = 0
    return true
`,
  ],
  [/(?<=class AppDelegate.*\n)/, '  var window: UIWindow? // native libraries look for it here\n\n'],
);
// iOS may disconnect the scene while the app is in the background, and connect it again later. The app then continues in
// the same window instead of starting a second time.
edit(
  `ios/${name}/SceneDelegate.swift`,
  [/(?= +func scene\()/, '  private static var started: SceneDelegate?\n\n'],
  [
    /(?= +dependencyProvider =)/,
    `    if let started = Self.started {
      window = started.window
      window?.windowScene = windowScene
      window?.makeKeyAndVisible()
      return
    }
    Self.started = self

`,
  ],
  [
    /(?<=window = UIWindow\(windowScene: windowScene\)\n)/,
    '    (UIApplication.shared.delegate as? AppDelegate)?.window = window\n',
  ],
  [
    /(?=\n +override func bundleURL)/,
    `
  // On iPads, this moves the controls that close and resize the window above the app. Otherwise they cover its menu.
  @available(iOS 26.0, *)
  func preferredWindowingControlStyle(for _: UIWindowScene) -> UIWindowScene.WindowingControlStyle {
    .minimal
  }
`,
  ],
);
edit(`ios/${name}/LaunchScreen.storyboard`, [`"${name}"`, `"${title}"`], [/Powered by React Native/, '']);
// Adds the icon font and the translations to the Xcode project. The project mentions each file on several lines, so
// this copies all lines about the launch screen, with other ids and file names.
const resources = [[`../${font}`, 'file'], ...languages.map((language) => [stringsIn(language), 'text.plist.strings'])];
const copyForResources = (line) =>
  resources
    .map(([path, type], n) =>
      line
        .replaceAll('81AB9BB', `81AB9C${n}`)
        .replace(`${name}/LaunchScreen.storyboard`, path)
        .replaceAll('LaunchScreen.storyboard', basename(path))
        .replace('file.storyboard', type),
    )
    .join('');
edit(
  `ios/${name}.xcodeproj/project.pbxproj`,
  [/.*LaunchScreen.*\n/g, (line) => line + copyForResources(line)],
  [/(?<=knownRegions = \(\s+)en(?=,)/, languages.join(', ')],
  [/(?<=PRODUCT_BUNDLE_IDENTIFIER = ).*(?=;)/g, id],
);
const icons = `ios/${name}/Images.xcassets/AppIcon.appiconset`;
cpSync(icon, `${icons}/app-icon.png`);
const image = { filename: 'app-icon.png', idiom: 'universal', platform: 'ios', size: '1024x1024' };
write(`${icons}/Contents.json`, JSON.stringify({ images: [image], info: { author: 'xcode', version: 1 } }));
