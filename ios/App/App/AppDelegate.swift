import UIKit
import UserNotifications
import Capacitor
#if canImport(FBSDKCoreKit)
import FBSDKCoreKit
#endif

class AppDelegate: NSObject, UIApplicationDelegate {
    func application(_ application: UIApplication, didFinishLaunchingWithOptions launchOptions: [UIApplication.LaunchOptionsKey: Any]?) -> Bool {
        UNUserNotificationCenter.current().delegate = self
        FacebookSignIn.start(application, launchOptions)
        return true
    }

    func application(
        _ application: UIApplication,
        configurationForConnecting connectingSceneSession: UISceneSession,
        options: UIScene.ConnectionOptions
    ) -> UISceneConfiguration {
        let configuration = UISceneConfiguration(name: nil, sessionRole: connectingSceneSession.role)
        configuration.delegateClass = SceneDelegate.self
        return configuration
    }

    func application(
        _ application: UIApplication,
        supportedInterfaceOrientationsFor window: UIWindow?
    ) -> UIInterfaceOrientationMask {
        ApplicationDelegateProxy.shared.application(application, supportedInterfaceOrientationsFor: window)
    }

    // The next three pass Apple's answers on to the plugin for push notifications.

    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }

    func application(
        _ application: UIApplication,
        didReceiveRemoteNotification userInfo: [AnyHashable: Any],
        fetchCompletionHandler completionHandler: @escaping (UIBackgroundFetchResult) -> Void
    ) {
        NotificationCenter.default.post(
            name: Notification.Name("didReceiveRemoteNotification"),
            object: completionHandler,
            userInfo: userInfo
        )
    }
}

/// iOS reports the tap on a notification that starts the app only if there is a delegate before the launch has finished.
/// Capacitor sets its own later, with the web view, so this one keeps the tap until then.
extension AppDelegate: UNUserNotificationCenterDelegate {
    private static var launchTap: UNNotificationResponse?

    func userNotificationCenter(
        _ center: UNUserNotificationCenter,
        didReceive response: UNNotificationResponse,
        withCompletionHandler completionHandler: @escaping () -> Void
    ) {
        Self.launchTap = response
        completionHandler()
    }

    static func passLaunchTap(to router: NotificationRouter?) {
        guard let router, let tap = launchTap else { return }
        launchTap = nil
        router.userNotificationCenter(.current(), didReceive: tap) {}
    }
}

/// Facebook's part of the sign-in. Does nothing if the shop has no account there.
enum FacebookSignIn {
    private static let isConfigured = !(Bundle.main.object(forInfoDictionaryKey: "FacebookAppID") as? String ?? "").isEmpty

    static func start(_ application: UIApplication, _ launchOptions: [UIApplication.LaunchOptionsKey: Any]?) {
        #if canImport(FBSDKCoreKit)
        if isConfigured {
            ApplicationDelegate.shared.application(application, didFinishLaunchingWithOptions: launchOptions)
        }
        #endif
    }

    /// Returns whether the URL was Facebook's answer.
    static func handle(_ url: URL) -> Bool {
        #if canImport(FBSDKCoreKit)
        return isConfigured && ApplicationDelegate.shared.application(
            UIApplication.shared, open: url, sourceApplication: nil, annotation: nil
        )
        #else
        return false
        #endif
    }
}
