import SwiftUI
import Capacitor

public struct CapacitorView: UIViewControllerRepresentable {
    public func makeUIViewController(context: Context) -> CAPBridgeViewController {
        let controller = CAPBridgeViewController()
        controller.loadViewIfNeeded() // creates the plugins, which receive the tap
        AppDelegate.passLaunchTap(to: controller.bridge?.notificationRouter)
        return controller
    }

    public func updateUIViewController(_ vc: CAPBridgeViewController, context: Context) {}
}
